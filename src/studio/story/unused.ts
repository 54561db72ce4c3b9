import { sharedNote } from '@/service/session/sharedNote'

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

/** The last one, and those before it, the newest first. */
type Versions<Item> = Partial<Item> & { earlier?: Partial<Item>[] }
const mostEarlier = 20

/** Puts another one in front. It takes the place of the last, if it holds all of that. */
export function putInFront<Item extends object>(next: Item, { earlier = [], ...last }: Versions<Item>) {
  const isHeld = Object.entries(last).every(([name, value]) => !value || next[name as keyof Item] === value)
  return { ...next, earlier: [...(isHeld ? [] : [last]), ...earlier].slice(0, mostEarlier) } as Versions<Item>
}
/** Brings back the one before, and puts the last behind all others. */
export function turnBack<Item extends object>({ earlier = [], ...last }: Versions<Item>) {
  const [before, ...others] = earlier
  const hasLast = Object.values(last).some(Boolean)
  return { ...before, earlier: [...others, ...(hasLast ? [last] : [])] } as Versions<Item>
}

/**
 * What the tools beside a story have made for points. It waits until it is used: also when its page was left before the
 * answer came, and after the app has ended.
 */
export const unused = {
  copied: sharedNote<{ video?: FoundVideo; prompt?: string }>('unused_prompt'),
  polished: sharedNote<Versions<Polished>>('unused_polished'),
  storyboard: sharedNote<Versions<Storyboard>>('unused_storyboard'),
  /** How stories go on behind an episode, and what had been written of them when they were asked for. */
  sequels: sharedNote<{ stories: { episode: string; begun: string; text: string }[] }>('unused_sequels'),
}
