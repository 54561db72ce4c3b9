/*
 * Holds the tenant's settings in one constant object and answers calls about these settings and
 * about prices. The settings go out merged with what the client carries. Prices come from a nested
 * table, project to option to value to points, and leave in two shapes: the public call keeps the
 * nesting, while the other call flattens one project into rows. Nothing here changes the shared
 * objects.
 */
import { flatPrices, prices } from './points/prices'
import { sample } from './samples'
import { asText, type PublicMethods, type ServiceMethods } from './service'

/** The tenant's public configuration. */
export const tenant = {
  tenant_code: 'demo',
  tenant_name: '拾光创作',
  logo_url: sample('logo.svg'),
  home_slogan: '今天想创作点什么？',
  share_title: '拾光创作 · 一句话，做出好作品',
  share_desc: '图片、视频、数字分身和音乐，一个应用全搞定',
  share_image: sample('moon-wide.webp'),
  miniapp_home_bg: '',
  system_notice: '作品保存7天将自动清除，请注意及时保存。',
  service_qrcode: sample('service-code.png'),
  pc_domain: '',
  material_2: sample('user-recharge.svg'),
  material_3: sample('user-orders.svg'),
  material_4: sample('user-works.svg'),

  wechat_login_enabled: 0,
  apple_login_enabled: 0,
  wechat_oa_login_enabled: 0,
  univerify_enabled: 0,
  login_type: 'phone',
  is_review: 0,

  ios_pay: 1,
  is_vip: 1,
  member_card_enabled: 1,
  member_card_rule: { first_ratio: 20, second_ratio: 10, oem_enabled: 0 },
  give_point: 100,
  douyin_pay_enabled: 0,

  model_billing_enable: 1,
  model_billing_pix_enable: 1,
  model_billing_pix_point: 12,
  model_billing_pix_productions: 1,
  model_billing_runway_enable: 1,
  model_billing_runway_point: 18.5,
  model_billing_runway_productions: 2,
  model_billing_pika_enable: 0,
  model_billing_sora_2_enable: 1,
  model_billing_sora_2_point: 30,
  model_billing_sora_2_productions: 3,
  routine_video_point: 10,
  routine_video_point_fast: 15,
  routine_video_productions: 1,
  routine_video_productions_fast: 2,
  pro_video_point: 30,
  pro_video_productions: 3,
  ad_video_point: 10,
  ad_video_productions: 1,
  refine_point: 1,
  role_point: 5,
  parse_short_video_point: 2,
  generate_video_prompt_point: 1,
  ai_storyboard_point: 2,
  ai_storyboard_image_point: 5,
  ad_number: 0,
  max_prompt: 2000,
  is_show_25: 1,
  is_show_case: 1,
  is_show_hd: 1,
  is_show_images: 1,
  is_show_ad_video: 1,
  is_show_shot: 1,

  commission_lock_days: 7,
  daily_withdrawal_limit: 1,
  max_withdrawal: 5000,
  min_withdrawal: 10,
  withdrawal_fee: 0,
  min_dealer_days: 0,
  min_valid_orders: 0,
  require_real_name: 0,

  app_update_enabled: 0,
  app_version_code: 458,
  app_version_name: '4.5.8',
  app_update_url: '',
  app_update_desc: '',
  app_force_update: 0,
}

/**
 * The client's tenant fields are spread last, so they win over the defaults, and the result is a
 * new object. The merge is one level deep: a client that brings its own member_card_rule replaces
 * the whole rule, not single ratios.
 */
export const tenantMethods: PublicMethods = {
  'Tenant.GetPublicInfo': ({ client }) => ({ ...tenant, ...client.tenant }),
  'Tenant.GetPublicPointsConfig': ({ body }) => {
    const project = asText(body.project_code)
    // These rows go out only when no project is asked for.
    const list = Object.entries(flatPrices).map(([project_code, points_cost]) => ({
      project_code,
      points_cost,
    }))
    if (!project) return { config: prices, list, kling_channel: 'official' }
    // The project's name stays as the key, so a reader finds config[project] in the same place as
    // in the full answer. An unknown project gives an empty config.
    return { config: prices[project] ? { [project]: prices[project] } : {} }
  },
  'MinialStyle.GetVersion': () => ({ version: 1 }),
  'MinialStyle.GetStyle': () => ({ version: 1, is_default: 1, style: {} }),
}

export const tenantPriceMethods: ServiceMethods = {
  /** The prices of a project as rows, in which numbers are text. */
  'Tenant.GetPointsConfig': ({ body }) => {
    const project_code = asText(body.project_code)
    // Each inner entry becomes one row: { mode: { text2image: 2 } } would give option_key 'mode',
    // option_value 'text2image' and points_cost '2'. An unknown project yields no rows.
    const options = Object.entries(prices[project_code] ?? {}).flatMap(([option_key, table]) =>
      Object.entries(table).map(([option_value, points]) => ({
        option_key,
        option_value,
        points_cost: String(points),
      })),
    )
    // A project without rows is left out altogether, so the list is empty and holds no entry with
    // empty options.
    return { list: options.length ? [{ project_code, options }] : [] }
  },
}
