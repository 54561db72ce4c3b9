/*
 * Defines two studios that turn product pictures into a paid order. Each has a form, rules for
 * taking over values from elsewhere, and a `job` that derives price, checks, request and report
 * from the form and the price list. The price is worked out once per job, so what is charged and
 * what is reported stay the same.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'

/** A product, a model and a background become one picture that sells the product. */
export const videoSales = defineStudio({
  form: { product: [] as string[], model: [] as string[], background: [] as string[], prompt: '' },
  projects: ['video_sales'],
  takes: {
    // Empty words are skipped, so they do not wipe what the form already holds.
    query(form, { prompt }) {
      if (prompt) form.prompt = prompt
    },
    given(form, { id, prompt, image, model_image, bg_image }) {
      if (prompt) form.prompt = prompt
      // The picture of a template is a result, and no product. Only templates have an id.
      if (image && !id) form.product = [image]
      // Unlike the product picture, these two are taken from a template as well, since no id is
      // asked for.
      if (model_image) form.model = [asText(model_image)]
      if (bg_image) form.background = [asText(bg_image)]
    },
  },

  // Only the first picture of each list is used. An empty list gives undefined, which sets off the
  // matching message below.
  job({ product: [product_image], model: [model_image], background: [bg_image], prompt }, prices) {
    // The 10 stands in when the tenant has set no usable price: '7.5' costs 7.5, but 0 or 'free'
    // costs 10.
    const price = prices.price(['video_sales', 'base', 'default'], 10)
    return {
      price,
      checks: [
        !product_image && '请上传商品图',
        !model_image && '请上传模特图',
        !bg_image && '请上传背景图',
        hasPoints,
        passesModeration({ prompt }, 'VideoSales.Generate'),
      ],
      request: {
        method: 'VideoSales.Generate',
        body: {
          product_image,
          model_image,
          bg_image,
          prompt,
          aspect_ratio: '9:16',
          video_prompt: '',
          video_seconds: 5,
        },
      },
      success: { text: '您的带货图片任务已提交，预计需要几分钟完成。是否前往作品页查看进度？' },
      works: { nav: 'image' },
      report: {
        module_code: 'video_sales',
        module_title: '一键生成',
        module_icon: '🛍️',
        query_api: 'Video.Query',
        cost: price,
      },
    }
  },
})

/** A picture of a product becomes a note with titles, texts and pictures. */
export const productNote = defineStudio({
  form: { images: [] as string[], description: '', platform: 'xiaohongshu', style: '促销带货' },
  projects: ['product_note'],
  takes: {
    given(form, { id, prompt, image, platform, style }) {
      if (prompt) form.description = prompt
      // As above, a template's picture is left out: with an id the list stays as it was, and the
      // user has to add a product picture.
      if (image && !id) form.images = [image]
      if (platform) form.platform = asText(platform)
      if (style) form.style = asText(style)
    },
  },

  job({ images: [image_url], description, platform, style }, prices) {
    // Falls back to 5 for zero, negative or unreadable settings. The result also goes into the
    // body as `points_cost`, so both must come from this one value.
    const price = prices.price(['product_note', 'action', 'generate'], 5)
    return {
      price,
      checks: [!image_url && '请先上传商品图片', hasPoints],
      request: {
        method: 'Tenant.productNoteGenerate',
        body: {
          image_url,
          description,
          platform,
          style,
          points_cost: price,
          is_notice: 0,
          _skip_media_precheck: true,
        },
        takesZero: true,
      },
      success: {
        text: '您的AI笔记任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        clears: ['images', 'description'],
      },
      works: { nav: 'image', tab: 'product_note' },
      report: {
        module_code: 'product_note',
        module_title: 'AI笔记',
        module_icon: '📝',
        query_api: 'Video.Query',
        cost: price,
      },
    }
  },
})
