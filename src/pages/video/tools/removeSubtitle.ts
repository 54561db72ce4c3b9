import { type Clip, measureClips } from '@/media/upload/clips'
import { type PriceList, roundPoints } from '@/points/points'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber } from '@/utils/values'

/** Points for one minute: as long as the tenant has set none, and where it has set none that can be used. */
const minutePrices = { standard: { missing: 40, unusable: 10 }, pro: { missing: 100, unusable: 100 } }
type Quality = keyof typeof minutePrices

function minutePrice(quality: Quality, prices: PriceList) {
  const { missing, unusable } = minutePrices[quality]
  const set = prices.value(['remove_subtitle', 'quality', quality]) ?? missing
  return Math.max(0, asNumber(set)) || unusable
}

const secondsOf = (clip?: Clip) => Math.floor(clip?.seconds ?? 0)

/** Each minute begun is paid. */
const minutesOf = (seconds: number) => Math.max(1, Math.ceil(seconds / 60))

/** How long the clip is, and as how many minutes it is paid. */
export function lengthLabel(clip: Clip): string {
  const length = secondsOf(clip)
  const [minutes, seconds] = [Math.floor(length / 60), length % 60]
  if (!length) return clip.isUnread ? '时长未识别（按1分钟计）' : ''
  if (!minutes) return `${seconds}秒（按1分钟计）`
  return seconds ? `${minutes}分${seconds}秒（按${minutes + 1}分钟计）` : `${minutes}分钟`
}

export const removeSubtitle = defineStudio({
  form: { clip: [] as Clip[], quality: 'standard' as Quality },
  projects: ['remove_subtitle'],
  measure: ({ clip }) => measureClips(clip),

  job({ clip: [clip], quality }, prices) {
    const duration = secondsOf(clip)
    return {
      price: roundPoints(minutePrice(quality, prices) * minutesOf(duration)),
      checks: [!clip && '请先上传视频', hasPoints],
      request: {
        method: 'Generate.removeSubtitle',
        body: { videoUrl: clip?.url, quality, duration },
        needsId: true,
      },
      refusal: '处理失败：',
      success: { text: '您的去字幕任务已提交，预计需要几分钟完成。是否前往作品页查看进度？' },
      works: { nav: 'works' },
      report: {
        module_code: 'remove_subtitle',
        module_title: '视频去字幕',
        module_icon: '🔤',
        query_api: 'VideoEdit.queryTask',
      },
    }
  },
})
