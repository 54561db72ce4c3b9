import { ownNote } from '@/service/session/ownNote'

/** What the tools beside a story have made for points. It waits until it is used, also after the app has ended. */
export const unused = {
  copied: ownNote<{ prompt: string }>('unused_prompt'),
  polished: ownNote<{ prompt: string }>('unused_polished'),
  storyboard: ownNote<{ step: 'scene' | 'script' | 'picture'; script: string; image: string }>(
    'unused_storyboard',
  ),
}
