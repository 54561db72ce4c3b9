import { type Drama, episodeCount } from './drama'

/** Whether the shots fill the episodes as planned. All lengths are whole seconds. */
export function lengthOf(drama: Drama) {
  const planned = drama.durationPerEp || 30
  const episodes = episodeCount(drama)
  const total = drama.shots.reduce((seconds, { duration }) => seconds + (Math.trunc(duration) || 5), 0)
  const each = Math.round(total / episodes)
  const isShort = each < Math.max(3, Math.round(0.6 * planned))
  const isLong = each > Math.round(1.2 * planned)
  return {
    text: `${episodes}集 × 约${each}s/集 = 总${total}s`,
    advice: isShort ? '偏短，建议增加镜头或加长单镜时长' : isLong ? '偏长，建议删减冗余镜头或缩短时长' : '',
  }
}
