/*
 * Makes narrated films from a story, either as drawn scenes in a chosen style or as a mix over
 * existing footage, and keeps the footage users save for the latter. Creating a film checks the
 * whole request first, then prices it, picks a ready sample as the film and starts a job. The
 * checks, the price and the film each depend on the same isMix. Tenant footage is fixed and
 * shared, while users' own lives on their account.
 */
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { mediaAt } from '../files'
import { secondsOf } from '../humans/dances'
import { hasVoice } from '../humans/voices'
import { prices } from '../points/prices'
import { clipNamed, sample } from '../samples'
import {
  asNumber,
  asText,
  pageOf,
  refuse,
  type PublicMethods,
  type ServiceMethods,
  type SignedInCall,
} from '../service'
import { type Account, newId } from '../state'
import { startJob } from './jobs'

/** Footage for a narration. */
export interface Footage {
  /**
   * The tenant's count up from 1, while saved ones get theirs from newId, which starts above
   * 20,000, so a lookup across both lists can't confuse them.
   */
  id: number
  title: string
  video_url: string
  cover_url: string
  /** Seconds. */
  duration: number
  /** 1: the tenant's, 2: the user's own. */
  source: 1 | 2
}

/** By title: the sample and its seconds. */
const tenantFootage = Object.entries({
  海上落日: ['clip-sea', 5],
  窗边的猫: ['clip-cat', 3],
  湖畔晨雾: ['clip-lake', 4],
  水墨山河: ['clip-ink', 5],
  霓虹雨夜: ['shot-neon', 3],
  月下独行: ['shot-moon', 3],
  午后客厅: ['shot-room', 3],
  手冲咖啡: ['shot-coffee', 3],
  甜品时光: ['shot-sweet', 3],
} as Record<string, [string, number]>).map(([title, [name, duration]], index): Footage => {
  const { result_url: video_url, cover_url } = clipNamed(name)
  return { id: index + 1, title, video_url, cover_url, duration, source: 1 }
})

/**
 * Compares ids as text, since the request's value has been through asText.
 */
const footageOf = ({ footage }: Account, wanted: string) =>
  [...footage, ...tenantFootage].find(({ id }) => String(id) === wanted)

/** A film in each style shows the picture with which the app offers it. */
const styles: Record<string, string> = {
  通用: 'general',
  都市言情: 'urban_romance',
  逆袭打脸: 'counterattack',
  重生复仇: 'rebirth_revenge',
  悬疑惊悚: 'suspense',
  仙侠古风: 'xianxia',
  校园爱情: 'campus_romance',
  漫画手绘: 'manga_handdrawn',
  Q版漫画: 'chibi_manga',
  清新动漫: 'fresh_anime',
}

/**
 * The keys are the ids that a request sends as bgm, and also part of the sound files' names.
 */
const music = { rain: '雨夜钢琴', city: '城市漫步', rise: '逆风翻盘', guzheng: '古筝流水' }

/** Points for each picture, or for each started minute of the narration: a character takes a quarter of a second. */
function costOf(isMix: boolean, story: string, scenes: number) {
  // A mix of 400 characters lasts 100 seconds and is charged as two minutes. Drawn films depend on
  // the number of scenes alone.
  const { step, minute } = prices.comic!
  return isMix ? minute!.mix! * Math.ceil((story.length * 0.25) / 60) : step!.image! * scenes
}

/** What can't be made of a request. */
function faultOf({ account, body }: SignedInCall, isMix: boolean) {
  // Answers the first fault as text for the user, or an empty string when there is none. Leading
  // and trailing spaces don't count towards the least length.
  const story = asText(body.story_text)
  const least = isMix ? 40 : 50
  if (story.length < least) return `故事文案至少需要${least}个字`
  if (!hasVoice(account, asText(body.voice_id))) return '音色不存在或已删除'
  if (!['9:16', '16:9', '1:1'].includes(asText(body.ratio))) return '不支持该视频比例'
  if (!['', 'none', ...Object.keys(music)].includes(asText(body.bgm))) return '背景音乐不存在'
  // A mix is decided here: it has no scenes or style, so the two checks below are for drawn films.
  // Despite its name, material_ids is matched as one id.
  if (isMix) return footageOf(account, asText(body.material_ids)) ? '' : '视频素材不存在或已删除'
  if (![20, 30, 40, 55].includes(asNumber(body.scene_count))) return '不支持该分镜数量'
  return styles[asText(body.style)] ? '' : '不支持该绘画风格'
}

/** A film that shows what was chosen. */
function filmOf({ account, body }: SignedInCall, isMix: boolean) {
  if (isMix) {
    // Relies on faultOf having found this footage already; without that check a wrong id would
    // throw here.
    const { video_url, cover_url } = footageOf(account, asText(body.material_ids))!
    return { result_url: video_url, cover_url }
  }
  return clipNamed(`comic-${styles[asText(body.style)]}`)
}

export const publicComicMethods: PublicMethods = {
  'AiComic.getBgmList': ({ site }) => ({
    bgm_list: Object.entries(music).map(([id, name]) => ({ id, name, url: site + sample(`bgm-${id}.mp3`) })),
  }),
  'AiComic.getMaterials': ({ body }) => pageOf(tenantFootage, { ...body, page_size: body.size }),
}

export const comicMethods: ServiceMethods = {
  'AiComic.Create': (call) => {
    const { account, body } = call
    const isMix = body.mode === 'mix'
    const story = String(body.story_text ?? '')
    // Has to come before the job is put together, because filmOf takes the footage and the style
    // for granted.
    const fault = faultOf(call, isMix)
    if (fault) return refuse(400, fault)
    if (isMarked(story)) return refuse(2002, '该内容不符合平台规则，请修改后重试')
    // The request is spread first in the record, so that its fields can't replace the type,
    // project or model set after it.
    const { taskId } = startJob(account, {
      cost: costOf(isMix, story, asNumber(body.scene_count)),
      seconds: 40,
      failure: story.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
      record: { ...body, type: 'video', project_code: 'comic', model_code: 'comic' },
      result: filmOf(call, isMix),
    })
    return { task_id: taskId }
  },

  'AiComic.getMyMaterials': ({ account, body }) => pageOf(account.footage, { ...body, page_size: body.size }),
  'AiComic.saveMaterial': async ({ account, body }) => {
    const [video_url, cover_url] = [asText(body.video_url), asText(body.cover_url)]
    if (isMarkedAddress(video_url)) return refuse(2002, mediaRefusals.video!)
    // Parsing is tested first because new URL throws on a bad address. Only the path is used to
    // find the file, so the host in the address makes no difference.
    const file = URL.canParse(video_url) && (await mediaAt(decodeURIComponent(new URL(video_url).pathname)))
    if (!file) return refuse(400, '视频文件不存在，请重新上传')
    const title = asText(body.title) || '我的素材'
    // The duration is read from the stored file rather than from the request, and is 0 when none
    // can be told.
    const clip: Footage = {
      id: newId(),
      title,
      video_url,
      cover_url,
      duration: secondsOf(file) || 0,
      source: 2,
    }
    // Added at the front, which keeps the newest first for getMyMaterials.
    account.footage.unshift(clip)
    return clip
  },
  'AiComic.deleteMaterial': ({ account, body }) => {
    // Searches the user's own list alone, so an id of the tenant's footage answers 404 and the
    // shared list stays whole.
    const place = account.footage.findIndex(({ id }) => id === asNumber(body.id))
    if (place < 0) return refuse(404, '素材不存在')
    account.footage.splice(place, 1)
    return {}
  },
}
