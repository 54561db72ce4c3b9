import { sharedNote } from '@/service/session/sharedNote'
import type { Versions } from '@/utils/versions'

/** The video that a link leads to. */
interface FoundVideo {
  url: string
  title: string
  cover: string
}
export interface Storyboard {
  scene: string
  /** The story that stood on the page when the scene was written. */
  story: string
  script?: string
  image?: string
}
/** A story written better. */
interface Polished {
  prompt: string
  story: string
}

/**
 * What the tools beside a story have made for points. It waits until it is used: also when its page was left before the
 * answer came, and after the app has ended.
 */
export const unused = {
  copied: sharedNote<{ video?: FoundVideo; prompt?: string }>('unused_prompt'),
  /** Stays after its use, too: whoever takes the old story back finds the better one again. */
  polished: sharedNote<Versions<Partial<Polished>>>('unused_polished'),
  storyboard: sharedNote<Versions<Partial<Storyboard>>>('unused_storyboard'),
  /** How stories go on behind an episode, each with the text that it was made from. */
  sequels: sharedNote<{ stories: { episode: string; content: string; text: string }[] }>('unused_sequels'),
}
