import { storeKept } from '@/media/upload'
import type { Clip } from '@/media/upload/clips'
import { ApiError } from '@/service/http'
import { failureText } from '@/service/showFailure'
import { hasPoints } from '@/studio/checks'
import { settingsPrice } from '@/studio/story/usePaidAnswer'
import { defineStudio } from '@/studio/studio'
import { stillUrl } from '@/utils/mediaUrl'
import { asNumber, asText } from '@/utils/values'
import { parseJson } from '@/works/records'
import { clipWindow, type Seconds } from './clipWindow'

/** What an actor is made from: seconds of a clip, a picture, or the whole video of a work. */
export const kinds = { part: 10, picture: 20, whole: 30 } as const

const empty = {
  name: '',
  type: kinds.picture as (typeof kinds)[keyof typeof kinds],
  media: [] as Clip[],
  start: 0 as Seconds,
  end: 0 as Seconds,
  /** Of the work that the video comes from. */
  cover: '',
  task_id: '',
}
export type ActorForm = typeof empty

/** Whole seconds, as far as there are any. */
export const lengthOf = ({ seconds = 0 }: Clip) => Math.floor(seconds) || seconds

/** New media replace all that belongs to the old. */
export function takeMedia(form: ActorForm, clip: Clip, given: Partial<ActorForm>) {
  Object.assign(form, { cover: '', task_id: '' }, given, { media: [clip] }, clipWindow(lengthOf(clip)))
}

export const startAnew = (form: ActorForm) => void Object.assign(form, { ...empty, media: [] })

/** Nothing is ordered without an address. */
async function store({ url }: Clip, isPicture: boolean, signal: AbortSignal) {
  try {
    return await storeKept(url, isPicture ? 'image' : 'video', { signal })
  } catch (error) {
    const unknown = isPicture ? '图片上传失败，请重试' : '视频上传失败，请重试'
    throw failureText(error, unknown) === unknown ? new ApiError(unknown) : error
  }
}

/** Longer videos of works are cut like those of the album. */
const longVideo = 25

export const actor = defineStudio({
  form: empty,
  takes: {
    /** The series page hands over the video of an episode. */
    query(form, { data }) {
      const { url, duration, cover, task_id } = parseJson(data)
      if (!asText(url)) return
      const seconds = asNumber(duration) || undefined
      const type = seconds === longVideo ? kinds.part : kinds.whole
      takeMedia(form, { url: asText(url), seconds }, { type, cover: asText(cover), task_id: asText(task_id) })
    },
  },

  job({ name, type, media: [clip], start, end, cover, task_id }) {
    return {
      price: settingsPrice(['role_point']),
      checks: [(!clip || !name.trim()) && '请完整填写数据', hasPoints],
      async request(signal) {
        const url = await store(clip!, type === kinds.picture, signal)
        const part = type === kinds.part && clipWindow(lengthOf(clip!), { start, end })
        const at = part ? part.start * 1000 : undefined
        const own = type === kinds.picture ? url : stillUrl(url, { width: 800, at })
        const body = { url, name: name.trim(), start: '', end: '', ...part, cover: cover || own, type }
        return {
          method: 'PromptTemplate.GetPublicList',
          body: task_id ? { ...body, task_id } : body,
        }
      },
      loading: '添加中...',
      success: { toast: '已提交，角色生成中', ending: 'page' },
      result: () => ({ route: '/pages/works/role', keep: () => undefined }),
    }
  },
})
