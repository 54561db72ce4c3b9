import { type StoreRoute, storeRoutes } from '@/media/upload'
import { type LengthRate, lengthRates } from '@/points/priceByLength'
import type { Fields } from '@/utils/values'
import type { AvatarService } from './avatars'
import { type Subtitles, subtitleFields } from './subtitles'

interface TalkingJob {
  method: string
  rate: LengthRate
  /** What the service gets besides the face, the speech and its words. */
  body?: (form: Subtitles, given: { avatar?: string | number; text: string }) => Fields
}

/** A page on which people speak: from a video, or from a photo. */
export interface TalkingKind {
  title: string
  /** Stands below the title, in a header of its own. */
  slogan?: string
  /** What a photo becomes here. */
  photoName: string
  /** Whose prices the tenant sets. */
  projects: string[]
  talking: TalkingJob
  photo: TalkingJob
  hasSubtitles?: boolean
  avatars: AvatarService
  /** How the video of a new avatar is stored. */
  route: StoreRoute
  /** For which the face of a new avatar is used. */
  purpose: string
  report: { module_code: string; module_title: string; query_api: string }
}

const ownList = (method: string, source_type: 1 | 2) => ({
  method,
  params: { pageSize: 20, type: 'my', source_type },
})

export const kinds = {
  clone: {
    title: '数字人口播',
    photoName: '灵动人像',
    projects: ['digital_human', 'liveportrait'],
    talking: { method: 'DigitalHuman.submitVideoRetalk', rate: lengthRates.cloneTalking },
    photo: { method: 'DigitalHuman.submitLivePortrait', rate: lengthRates.clonePhoto },
    avatars: {
      lists: {
        public: { method: 'DigitalHuman.getAvatarList', params: { pageSize: 20, type: 'public' } },
        my: ownList('DigitalHuman.getAvatarList', 1),
        liveportrait: ownList('DigitalHuman.getAvatarList', 2),
      },
      save: 'DigitalHuman.saveAvatar',
      remove: 'DigitalHuman.deleteAvatar',
      // The person's voice is cloned with the face.
      withVideo: (name) => ({ clone_voice: true, voice_name: name }),
    },
    route: storeRoutes.digitalHumanClone,
    purpose: '定制数字人（形象克隆）',
    report: {
      module_code: 'digital_human_clone',
      module_title: '数字人克隆',
      query_api: 'DigitalHuman.queryVideoRetalk',
    },
  },
  pro: {
    title: '数字人口播视频',
    slogan: 'AI数字人视频创作引擎',
    photoName: '全驱动数字人',
    projects: ['digital_human_pro'],
    talking: {
      method: 'DigitalHuman.submitProVproMerge',
      rate: lengthRates.proTalking,
      body: (form, { avatar }) => ({ ...subtitleFields(form), avatar_id: avatar }),
    },
    photo: {
      method: 'DigitalHuman.submitProXproImageHuman',
      rate: lengthRates.proPhoto,
      body: (form, { text }) => ({ ...subtitleFields(form), prompt: text }),
    },
    hasSubtitles: true,
    avatars: {
      lists: {
        public: { method: 'DigitalHuman.getProPublicAvatars', params: { pageSize: 100 } },
        my: ownList('DigitalHuman.getProAvatarList', 1),
        liveportrait: ownList('DigitalHuman.getProAvatarList', 2),
      },
      save: 'DigitalHuman.saveProAvatar',
      remove: 'DigitalHuman.deleteProAvatar',
      withVideo: () => ({ source_type: 1 }),
      prepare: 'DigitalHuman.ensureProAvatarClone',
    },
    route: storeRoutes.digitalHumanPro,
    purpose: '定制数字人 Pro（形象克隆）',
    report: {
      module_code: 'digital_human_pro',
      module_title: 'AI数字人Pro',
      query_api: 'DigitalHuman.queryProNiwaaiStatus',
    },
  },
} satisfies Record<string, TalkingKind>
