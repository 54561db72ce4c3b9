import { sharedNote } from '@/service/session/sharedNote'

/** The video that a link leads to. */
interface FoundVideo {
  url: string
  title: string
  cover: string
}
export interface Storyboard {
  step: 'scene' | 'script' | 'picture'
  scene: string
  /** The story that stood on the page when the scene was written. */
  story: string
  script: string
  image: string
  /** The story has been replaced by the script. */
  isUsed: boolean
}

/**
 * What the tools beside a story have made for points. It waits until it is used: also when its page was left before the
 * answer came, and after the app has ended.
 */
export const unused = {
  copied: sharedNote<{ video?: FoundVideo; prompt?: string }>('unused_prompt'),
  polished: sharedNote<{ prompt: string }>('unused_polished'),
  storyboard: sharedNote<Partial<Storyboard>>('unused_storyboard'),
  /** How stories go on behind an episode, and what had been written of them when they were asked for. */
  sequels: sharedNote<{ stories: { episode: string; begun: string; text: string }[] }>('unused_sequels'),
}
