/*
 * Orders the removal of subtitles from one picture, at a price taken from the price list.
 */
import { roundPoints } from '@/points/points'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber } from '@/utils/values'

export const removeImageSubtitle = defineStudio({
  form: { picture: [] as string[] },
  projects: ['remove_image_subtitle'],
  takes: { given: (form, { images }) => void (form.picture = images) },

  job({ picture: [imageUrl] }, prices) {
    // Only a missing price becomes 15: a set 0 is kept and makes the tool free, which || would
    // undo. A negative price ends as 0 below.
    const set = prices.value(['remove_image_subtitle', 'action', 'default']) ?? 15
    return {
      price: Math.max(0, roundPoints(asNumber(set))),
      checks: [!imageUrl && '请先上传图片', hasPoints],
      request: {
        method: 'Generate.removeImageSubtitle',
        body: { imageUrl },
        needsId: true,
      },
      refusal: '处理失败：',
      success: {
        text: '您的图片去字幕任务已提交，预计 1 分钟内完成。前往「我的作品 → 图文」查看结果。',
        again: '继续处理',
        cleared: '已清空，可继续处理下一张',
      },
      works: { nav: 'image' },
    }
  },
})
