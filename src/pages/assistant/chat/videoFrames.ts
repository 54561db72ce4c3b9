import { askRecord } from '@/service/askService'
import { asText, rowsOf } from '@/utils/values'

/** Stills of a video, which the assistant sees in its place. Without them the question goes out all the same. */
export async function framesOf(video_url: string): Promise<string[]> {
  const options = { verb: 'post', timeout: 8000 } as const
  const { frames } = await askRecord('Asset.extractVideoFrames', { video_url, max_frames: 3 }, options).catch(
    () => ({ frames: [] }),
  )
  return rowsOf(frames)
    .map(({ url }) => asText(url))
    .filter(Boolean)
}
