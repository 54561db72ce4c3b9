/*
 * Defines two orders whose `job` turns a form into a price, checks, a request and what follows
 * success. `given` fills the form beforehand from values handed to the page, and touches only the
 * fields for which something came. A check that finds a fault yields its text, otherwise false.
 */
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'

/** From a link or a picture of a product to a video that sells it. It costs nothing. */
export const productVideo = defineStudio({
  form: { productUrl: '', platform: 'taobao', style: 'grass', productImage: [] as string[] },
  takes: {
    given(form, { image, product_url, platform, style }) {
      if (image) form.productImage = [image]
      // A platform counts only when it comes with a link.
      if (product_url) Object.assign(form, { productUrl: asText(product_url), platform })
      if (style) form.style = asText(style)
    },
  },

  // With no picture `product_image` is "", which the check reads as missing and the request sends
  // as it is. A link of blanks counts as missing too.
  job: ({ productUrl, platform, style, productImage: [product_image = ''] }) => ({
    price: 0,
    checks: [!productUrl.trim() && !product_image && '请输入商品链接或上传商品图片'],
    loading: '创建中...',
    request: {
      method: 'Agent.CreateWorkflow',
      body: { product_url: productUrl, platform, style, product_image },
      needsId: true,
    },
    failed: '创建失败，请重试',
    success: { ending: 'page', toast: '工作流已创建，开始自动处理' },
    works: { nav: 'works', page: '/pages/agent/workflow-list' },
  }),
})

export const marketingMaster = defineStudio({
  form: { productName: '', productImage: [] as string[], modelImage: [] as string[] },
  takes: {
    given(form, { prompt, image, model_image }) {
      if (prompt) form.productName = prompt
      if (image) form.productImage = [image]
      if (model_image) form.modelImage = [asText(model_image)]
    },
  },

  // The model is optional and goes out as "" when absent. The product has no such default, since
  // the check demands it; the body is built even when that check fails.
  job: ({ productName, productImage: [product], modelImage: [model = ''] }) => ({
    price: 10,
    checks: [(!productName.trim() || !product) && '请输入商品名称并上传商品主图', hasPoints],
    request: {
      method: 'MarketingMaster.SubmitTask',
      body: { product_name: productName, product_img_url: product, model_img_url: model },
      needsId: true,
    },
    success: {
      text: '您的营销视频任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
      clears: ['productName', 'productImage', 'modelImage'],
    },
    works: { nav: 'works' },
  }),
})
