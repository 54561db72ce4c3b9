import type { Fields } from '@/utils/values'

/** What one video is made of. Whatever its scene does without is undefined, and does not go out. */
export interface Scene {
  /** From words ("t2v"), a picture ("i2v"), a first and a last one ("kf2v"), or after pictures and clips ("r2v"). */
  scene: 't2v' | 'i2v' | 'kf2v' | 'r2v'
  resolution: string
  hasSound: boolean
  seconds: number
  /** Length of the user's own clips, which is paid for as well. */
  clipSeconds: number
  ratio?: string
  start?: string
  end?: string
  images?: string[]
  clips?: string[]
}

export interface Kind {
  title: string
  model: { name: string; note: string }
  /** By this code the service knows the effects and works of the page. */
  project: string
  lengths: number[]
  resolutions: string[]
  usualResolution: string
  maxClips: number
  offersSound?: boolean
  priceMethod: string
  priceQuestion: (scene: Scene) => Fields
  method: string
  request: (prompt: string, scene: Scene) => Fields
}

export const kinds = {
  pixverse: {
    title: '爱诗视频',
    model: { name: 'PixVerse V6', note: '参考生视频生成模型' },
    project: 'pixverse_r2v',
    lengths: [3, 5, 8, 10, 15],
    resolutions: ['360P', '540P', '720P', '1080P'],
    usualResolution: '720P',
    maxClips: 2,
    offersSound: true,
    priceMethod: 'Pixverse.GetPointsCost',
    priceQuestion: ({ scene, seconds, clipSeconds, resolution, hasSound, clips }) => ({
      scene,
      seconds: seconds + clipSeconds,
      resolution,
      audio: Number(hasSound),
      has_ref_video: clips?.length ? 1 : 0,
    }),
    method: 'Pixverse.Create',
    request: (prompt, { scene, resolution, hasSound, seconds, clipSeconds, ...media }) => ({
      scene,
      prompt,
      resolution,
      audio: Number(hasSound),
      seconds: seconds + clipSeconds,
      aspect_ratio: media.ratio,
      image_url: media.start,
      first_frame_url: media.end && media.start,
      last_frame_url: media.end,
      duration: media.clips?.length ? 0 : seconds,
      images: media.images,
      ref_videos: media.clips,
    }),
  },
  hailuo: {
    title: '海螺视频',
    model: { name: 'MiniMax H3', note: '多模态视频生成模型' },
    project: 'hailuo_video',
    lengths: [4, 5, 6, 8, 10, 15],
    resolutions: ['768P', '2K'],
    usualResolution: '768P',
    maxClips: 3,
    priceMethod: 'MinimaxVideo.GetPointsCost',
    priceQuestion: ({ scene, resolution, seconds, clipSeconds }) => ({
      scene,
      resolution,
      duration: seconds,
      ref_video_seconds: clipSeconds,
    }),
    method: 'MinimaxVideo.Create',
    request: (prompt, { scene, resolution, seconds, clipSeconds, ...media }) => ({
      scene,
      prompt,
      resolution,
      duration: seconds,
      ratio: media.ratio,
      first_frame_url: media.start,
      last_frame_url: media.end,
      images: media.images,
      ref_videos: media.clips,
      ref_video_seconds: media.clips && clipSeconds,
    }),
  },
} satisfies Record<string, Kind>
