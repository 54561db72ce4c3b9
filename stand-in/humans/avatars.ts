import { sample } from '../samples'
import {
  asNumber,
  asText,
  pageOf,
  refuse,
  refuseInside,
  type Call,
  type PublicMethods,
  type ServiceMethods,
  type SignedInCall,
} from '../service'
import { newId, pause, timeOf, type Account } from '../state'
import { addVoice } from './voices'

/** A person who can speak in a video. */
export interface Avatar {
  id: number
  avatar_name: string
  /** 1 from a video, 2 from a photo. */
  source_type: 1 | 2
  video_url: string
  image_url: string
  /** Made on the professional page, which has a list of its own. */
  isPro?: boolean
}

const presenter = (id: number, avatar_name: string, name: string): Avatar => ({
  id,
  avatar_name,
  source_type: 1,
  video_url: sample(`presenter-${name}.mp4`),
  image_url: '',
})
const platformAvatars = [
  presenter(1, '商务主播', 'office'),
  presenter(2, '居家主播', 'room'),
  presenter(3, '湖边外景', 'lake'),
  presenter(4, '财经主播', 'studio'),
  presenter(5, '带货主播', 'shop'),
  presenter(6, '日常分享', 'daily'),
]

/** The professional page must get these ready for each user before their first video. */
const unprepared = [3, 5]
const preparingTime = 8000

function readiness(account: Account | undefined, { id }: Avatar) {
  const readyAt = account?.preparedAvatars[id]
  const isReady = !unprepared.includes(id) || (readyAt && timeOf(account!.client) >= readyAt)
  if (isReady) return { can_use: 1, clone_status: 3, avatar_model_id: 9000 + id, avatar_model_type: 2 }
  return { can_use: 0, clone_status: readyAt ? 2 : 0 }
}
export const canSpeak = (account: Account, id: number) => {
  const avatar = platformAvatars.find((platform) => platform.id === id)
  return !avatar || readiness(account, avatar).can_use === 1
}

const ownAvatars = ({ account, body }: Call, isPro: boolean) =>
  (account?.avatars ?? []).filter(
    (avatar) => Boolean(avatar.isPro) === isPro && avatar.source_type === asNumber(body.source_type, 1),
  )

const listOf = (avatars: unknown[], { body }: Call) => pageOf(avatars, { ...body, per_page: body.pageSize })

/** Anyone may see the platform's own avatars. */
export const publicAvatarMethods: PublicMethods = {
  'DigitalHuman.getAvatarList': (call) =>
    listOf(call.body.type === 'public' ? platformAvatars : ownAvatars(call, false), call),
  'DigitalHuman.getProPublicAvatars': (call) =>
    listOf(
      platformAvatars.map((avatar) => ({ ...avatar, is_platform: 1, ...readiness(call.account, avatar) })),
      call,
    ),
}

async function save({ account, body }: SignedInCall, isPro: boolean) {
  const source_type = asNumber(body.source_type, 1) === 2 ? 2 : 1
  const [video_url, image_url] = [asText(body.video_url), asText(body.image_url)]
  const avatar_name = asText(body.avatar_name)
  if (!avatar_name || !(source_type === 2 ? image_url : video_url)) return refuse(400, '参数不完整')
  // The service looks for a face first, and learns how it moves.
  await pause(account.client, source_type === 2 ? 1500 : 5000)
  if (image_url.includes('noface')) return refuse(400, 'no face detected in image')
  const avatar: Avatar = { id: newId(), avatar_name, source_type, video_url, image_url, isPro }
  account.avatars.unshift(avatar)
  // The person's voice comes with the video.
  if (body.clone_voice) addVoice(account, asText(body.voice_name))
  return { avatar_id: avatar.id }
}

function remove({ account, body }: SignedInCall) {
  const place = account.avatars.findIndex(({ id }) => id === asNumber(body.id))
  if (place < 0) return refuse(404, '形象不存在')
  account.avatars.splice(place, 1)
  return {}
}

export const avatarMethods: ServiceMethods = {
  'DigitalHuman.getProAvatarList': (call) => listOf(ownAvatars(call, true), call),
  'DigitalHuman.saveAvatar': (call) => save(call, false),
  'DigitalHuman.saveProAvatar': (call) => save(call, true),
  'DigitalHuman.deleteAvatar': remove,
  'DigitalHuman.deleteProAvatar': remove,

  /** Begins to prepare a platform avatar, which takes a moment. */
  'DigitalHuman.ensureProAvatarClone': ({ account, body, now }) => {
    const id = asNumber(body.id)
    if (canSpeak(account, id)) return { model_id: 9000 + id }
    account.preparedAvatars[id] ??= now + preparingTime
    return refuseInside(202, '形象同步中')
  },
}
