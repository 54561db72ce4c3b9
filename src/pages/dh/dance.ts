import { type Clip, playableUrl } from '@/media/upload/clips'
import type { PriceList } from '@/points/points'
import { lengthRates, priceByLength, secondPrice } from '@/points/priceByLength'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { forgetFile } from '@/shell/files'
import { media } from '@/shell/media'
import { net } from '@/shell/net'
import { type Check, hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asText, type Fields } from '@/utils/values'

/** What the person on the photo shall dance: one of the service's dances, or a video of the user. */
export interface Dance extends Clip {
  /** Of the service's dances, as it wrote it: it gets it back. */
  templateId?: string | number
  /** What the service has taken for it last, which counts as long as the tenant's price is the same. */
  charged?: { points: number; perSecond: number }
}

const danceForm = {
  photo: [] as string[],
  /** The user's own video. It waits while a template is tried. */
  dance: [] as Dance[],
  template: [] as Dance[],
}
export type DanceForm = typeof danceForm
export const chosenDance = ({ dance, template }: DanceForm): Dance | undefined => template[0] ?? dance[0]

const lengths = new Map<string, Promise<number | undefined>>()

/** Finds out how long the dance is, unless that is known. One that cannot be read is tried again the next time. */
export async function measureDance(form: DanceForm) {
  const dance = chosenDance(form)
  if (!dance || dance.seconds) return
  const url = playableUrl(dance.url)
  const length = lengths.get(url) ?? secondsOf(url)
  lengths.set(url, length)
  dance.seconds = await length
  if (!dance.seconds) lengths.delete(url)
}

async function secondsOf(url: string): Promise<number | undefined> {
  try {
    const seconds = await media.clipSeconds(url).catch(() => secondsOfDownload(url))
    return Math.round(seconds) || undefined
  } catch (error) {
    console.warn('[照片跳舞] 时长未识别', url, error)
    return undefined
  }
}

/** Some players open a video only once the whole file is there. */
async function secondsOfDownload(url: string): Promise<number> {
  const { filePath } = await net.download({ url, timeout: 20_000 })
  return media.clipSeconds(filePath).finally(() => forgetFile(filePath))
}

const isMeasured =
  (dance?: Dance): Check =>
  () => {
    if (dance?.seconds) return true
    uiKit.toast(dance?.templateId ? '这个模板的时长读不到，可换一个模板' : '视频时长读不到，请换一个视频')
    return false
  }

/** Why nobody can dance on a photo of this size; an empty text when somebody can. */
export function photoFault({ width, height }: { width: number; height: number }): string {
  const size = `（${width}×${height}）`
  if (!width || !height) return ''
  if (Math.min(width, height) < 200) return `照片分辨率过低${size}，请更换更清晰的正面人像照片`
  if (Math.max(width, height) > 4096) return `照片尺寸过大${size}，请更换尺寸小一些的照片`
  const isNarrow = width * 3 < height || width > height * 3
  return isNarrow ? '照片比例过于狭长，请使用常规比例（如 3:4、1:1）的正面人像照片' : ''
}

/** A photo that the phone cannot read is judged by the service. */
const isPortrait =
  (photo = ''): Check =>
  async () => {
    const fault = await media.imageSize(photo).then(photoFault, () => '')
    if (!fault) return true
    await dialogs.modal({
      title: '照片不符合要求',
      content: fault,
      showCancel: false,
      confirmText: '我知道了',
    })
    return false
  }

/** What the service has really made and taken; each is undefined when it does not say. */
function charge({ real_duration, points_cost }: Fields) {
  const points = asNumber(points_cost, -1)
  return {
    seconds: Math.max(0, asNumber(real_duration)) || undefined,
    points: points < 0 ? undefined : points,
  }
}

/** From now on the page knows what the service has measured and taken, and names that for the next one. */
export function takeCharge(form: DanceForm, answer: Fields, prices: PriceList) {
  const dance = chosenDance(form)
  const { seconds, points } = charge(answer)
  if (!dance || !seconds) return
  dance.seconds = seconds
  if (points !== undefined) dance.charged = { points, perSecond: secondPrice(lengthRates.dance, prices) }
}

function successText(answer: Fields): string {
  const { seconds, points } = charge(answer)
  return seconds === undefined || points === undefined
    ? '您的照片跳舞任务已提交，预计需要几分钟完成。是否前往作品页查看进度？'
    : `已按实际时长 ${Math.round(seconds)} 秒扣除 ${points} 积分。任务预计需要几分钟完成，是否前往作品页查看进度？`
}

export const dance = defineStudio({
  form: danceForm,
  projects: ['animateanyone'],
  takes: {
    given(form, { face_image, clips: [clip], template_id, template_duration }) {
      const seconds = asNumber(template_duration) || undefined
      if (face_image) form.photo = [asText(face_image)]
      if (template_id) form.template = [{ templateId: template_id as Dance['templateId'], url: '', seconds }]
      else if (clip) form.dance = [{ url: clip.url, seconds }]
    },
  },
  measure: async (form) => {
    const chosen = chosenDance(form)
    if (chosen && !chosen.seconds) await withLoading('获取视频时长中…', () => measureDance(form))
  },

  job(form, prices) {
    const [photo] = form.photo
    const dance = chosenDance(form)
    const order = priceByLength(lengthRates.dance, dance?.seconds, prices)
    const { points, perSecond } = dance?.charged ?? {}
    const price = order && order.perSecond === perSecond ? points : order?.total
    return {
      price,
      checks: [
        !photo && '请先上传照片',
        !dance && '请选择模板或上传舞蹈视频',
        isMeasured(dance),
        isPortrait(photo),
        hasPoints,
      ],
      request: {
        method: 'DigitalHuman.SubmitAnimateAnyone',
        body: {
          image_url: photo,
          points_cost: order?.total,
          template_duration: order?.seconds,
          ...(dance?.templateId ? { template_id: dance.templateId } : { video_url: dance?.url }),
        },
      },
      loading: '任务创建中…',
      success: {
        text: successText,
        // The user's own video may be danced by the next photo, too.
        clears: ['photo', 'template'],
      },
      works: { nav: 'digital_human' },
      report: {
        module_code: 'video_animate',
        module_title: '照片跳舞',
        module_icon: '💃',
        query_api: 'DigitalHuman.queryAnimateAnyone',
        cost: (answer) => charge(answer).points ?? price ?? 0,
      },
    }
  },
})
