/*
 * Has the watermark removed from a video given by its link, not by an upload, and hands the reply
 * to readAnswer for the result.
 */
import { toolPrice } from '@/points/points'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { readAnswer } from './cleanMedia'

/**
 * A link of nothing but spaces counts as none, as trim leaves it empty.
 */
export const removeWatermark = defineStudio({
  form: { link: '' },
  projects: ['remove_watermark'],

  job: ({ link }, prices) => ({
    price: toolPrice(prices, 'remove_watermark'),
    checks: [!link.trim() && '请输入视频链接', hasPoints],
    request: { method: 'Generate.removeWatermark', body: { videoUrl: link } },
    loading: '正在去除水印...',
    failed: '处理失败，请重试',
    result: readAnswer,
    success: { ending: 'page' },
    works: { nav: 'works', page: '/pages/video/videoList' },
    report: { module_code: 'remove_watermark', module_title: '视频去水印', module_icon: '💧' },
  }),
})
