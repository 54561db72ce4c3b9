import { defineStore } from 'pinia'
import { ref } from 'vue'
import { localStore } from '@/utils/localStore'
import { asText } from '@/utils/values'

const textFields = [
  // Brand and sharing
  'logo_url',
  'logo',
  'web_logo',
  'tenant_name',
  'site_name',
  'web_name',
  'home_slogan',
  'miniapp_title',
  'miniapp_desc',
  'miniapp_cover',
  'share_title',
  'share_desc',
  'share_image',
  'miniapp_home_bg',
  'miniapp_original_id',
  'system_notice',
  'service_qrcode',
  'pc_domain',
  // Login
  'univerify_app_id',
  'agreement_url',
  'privacy_url',
  // Update offer
  'app_version_name',
  'app_update_url',
  'app_update_desc',
  // Rewarded ads
  'wx_rewarded_video_ad_id',
] as const
type TextField = (typeof textFields)[number]

/** Switches and amounts come as numbers, texts or booleans: read them with `Number` or `asNumber`. */
type OtherField =
  | 'miniapp_nav_items'
  // Login
  | 'wechat_login_enabled'
  | 'apple_login_enabled'
  | 'univerify_enabled'
  | 'wechat_oa_login_enabled'
  | 'official_state'
  | 'login_type'
  | 'is_review'
  // Payment and membership
  | 'ios_pay'
  | 'is_vip'
  | 'member_card_enabled'
  | 'member_card_rule'
  | 'give_point'
  | 'douyin_pay_enabled'
  | 'material_1'
  | 'material_2'
  | 'material_3'
  | 'material_4'
  | 'material_dy_2'
  // Classic video creator
  | 'model_billing_enable'
  | 'routine_video_point'
  | 'routine_video_point_fast'
  | 'routine_video_productions'
  | 'routine_video_productions_fast'
  | 'pro_video_point'
  | 'pro_video_productions'
  | 'ad_video_point'
  | 'ad_video_productions'
  | 'refine_point'
  | 'role_point'
  | 'parse_short_video_point'
  | 'generate_video_prompt_point'
  | 'ai_storyboard_point'
  | 'ai_storyboard_image_point'
  | 'ad_number'
  | 'max_prompt'
  | 'is_show_25'
  | 'is_show_case'
  | 'is_show_hd'
  | 'is_show_images'
  | 'is_show_ad_video'
  | 'is_show_shot'
  // Dealer withdrawal
  | 'commission_lock_days'
  | 'daily_withdrawal_limit'
  | 'max_withdrawal'
  | 'min_withdrawal'
  | 'withdrawal_fee'
  | 'min_dealer_days'
  | 'min_valid_orders'
  | 'require_real_name'
  // Update offer
  | 'app_update_enabled'
  | 'app_version_code'
  | 'app_force_update'
  // Rewarded ads
  | 'ad_reward_points'

/** The tenant's public configuration, from "Tenant.GetPublicInfo". */
export type WebConfig = Partial<Record<TextField, string> & Record<OtherField, unknown>>

/** A name or an address that is a mere number comes as one; 0 stands for none. */
function withTexts(config: WebConfig): WebConfig {
  const numbers = textFields.filter((name) => typeof config[name] === 'number')
  return { ...config, ...Object.fromEntries(numbers.map((name) => [name, asText(config[name] || '')])) }
}

/** Tenants fill in one of each pair; the other then says the same. */
function withBrandDefaults(config: WebConfig): WebConfig {
  return {
    ...config,
    web_logo: config.web_logo || config.logo_url,
    web_name: config.web_name || config.tenant_name,
    miniapp_title: config.miniapp_title || config.share_title,
    share_title: config.share_title || config.miniapp_title,
    miniapp_desc: config.miniapp_desc || config.share_desc,
    share_desc: config.share_desc || config.miniapp_desc,
    miniapp_cover: config.miniapp_cover || config.share_image,
    share_image: config.share_image || config.miniapp_cover,
    univerify_enabled: Boolean(config.univerify_app_id) || config.univerify_enabled,
    official_state: Number(config.wechat_oa_login_enabled) === 1 ? 1 : config.official_state,
  }
}

export const useWebConfigStore = defineStore('webconfig', () => {
  const WEBCONFIG = ref<WebConfig | null>(null)

  /** An empty answer of the service keeps the configuration we have. */
  function setWebConfig(config: WebConfig | null) {
    if (!config || !Object.keys(config).length) return
    WEBCONFIG.value = withBrandDefaults(withTexts(config))
    localStore.set('WEBCONFIG_TS', Date.now())
    localStore.set('WEBCONFIG', WEBCONFIG.value)
  }

  const initWebConfig = () => setWebConfig(localStore.get<WebConfig>('WEBCONFIG'))

  function clearWebConfig() {
    WEBCONFIG.value = null
    localStore.remove('WEBCONFIG_TS')
    localStore.remove('WEBCONFIG')
  }

  return { WEBCONFIG, setWebConfig, initWebConfig, clearWebConfig }
})
