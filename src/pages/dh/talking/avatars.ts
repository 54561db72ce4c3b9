import { askRecord } from '@/service/askService'
import { apiClient, ApiError } from '@/service/http'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'

/** A person who can speak in a video. */
export interface DigitalHumanAvatar {
  /** As the service wrote it: it gets it back. */
  id: string | number
  avatar_name: string
  video_url: string
  /** The portrait of an avatar made from a photo. */
  image_url: string
  /** A preview of its own. */
  avatar_url: string
  isPhoto: boolean
  isPlatform: boolean
  /** The service has yet to prepare this platform avatar for the user. */
  isUnprepared: boolean
  /** It is being prepared. */
  isAwaited: boolean
}

export type AvatarTab = 'public' | 'my' | 'liveportrait'

/** The service's methods for the avatars of one page. */
export interface AvatarService {
  lists: Record<AvatarTab, { method: string; params: Fields }>
  save: string
  remove: string
  /** What is saved with a video besides its address and name. */
  withVideo: (name: string) => Fields
  /** Prepares a platform avatar. */
  prepare?: string
}

const readAvatar = (record: Fields): DigitalHumanAvatar => {
  const isPlatform = asNumber(record.is_platform) > 0 || record.is_platform === true
  return {
    id: record.id as string | number,
    avatar_name: asText(record.avatar_name),
    video_url: asText(record.video_url),
    image_url: asText(record.image_url),
    avatar_url: asText(record.avatar_url),
    isPhoto: asNumber(record.source_type) === 2,
    isPlatform,
    isUnprepared: isPlatform && asNumber(record.can_use) !== 1,
    isAwaited: isPlatform && asNumber(record.clone_status) === 2,
  }
}

export async function loadAvatars(service: AvatarService, tab: AvatarTab): Promise<DigitalHumanAvatar[]> {
  const { method, params } = service.lists[tab]
  return rowsOf(await askRecord(method, { page: 1, ...params })).map(readAvatar)
}

export const isSame = (one?: Pick<DigitalHumanAvatar, 'id'> | null, other?: typeof one) =>
  one != null && other != null && String(one.id) === String(other.id)

/** The face that the video shows: a clip, or a photo. */
export const faceOf = ({ isPhoto, image_url, video_url }: DigitalHumanAvatar) =>
  (isPhoto && image_url) || video_url

/** Whoever an earlier order showed. It names no avatar, so they are known by their face. */
export const avatarOfOrder = (face: { video_url: string } | { image_url: string }) =>
  readAvatar({ id: '', avatar_name: '原作品形象', source_type: 'image_url' in face ? 2 : 1, ...face })
export const isOfOrder = (avatar?: DigitalHumanAvatar | null) => avatar?.id === ''

/** The service looks at the whole sample before it answers. */
const longestSave = 300_000

/** Makes a stored video or photo into an avatar and answers its id. */
export async function saveAvatar(
  service: AvatarService,
  { url, name, isPhoto }: { url: string; name: string; isPhoto: boolean },
): Promise<string> {
  const sample = isPhoto ? { source_type: 2, image_url: url } : { video_url: url, ...service.withVideo(name) }
  const avatar = { ...sample, avatar_name: name, avatar_desc: '' }
  const { avatar_id } = await askRecord(service.save, avatar, { verb: 'post', timeout: longestSave })
  return asText(avatar_id)
}

/** Has a platform avatar prepared for this user. False: the service has begun, and it can be used in a moment. */
export async function prepareAvatar(method: string, id: DigitalHumanAvatar['id'], failed: string) {
  const { ret, msg } = await apiClient.post(method, { id }, { silent: true })
  if (ret !== 200 && ret !== 202) throw new ApiError(msg || failed, { ret })
  return ret === 200
}
