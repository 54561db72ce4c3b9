const ends = /[，。！？\n,!?]/
const words = ['灵感', '旋律', '节拍', '音符']

interface Untitled {
  prompt: string
  /** Styles, the most important one first. */
  tags: readonly string[]
}

/** A title for a song that its user has given none: its style and its first words, or the day. */
export function titleFor({ prompt, tags: [style] }: Untitled, today = new Date()): string {
  const [clause = ''] = prompt.split(ends, 1)
  // A cut in the middle of an emoji would leave half of it.
  const beginning = prompt
    .trim()
    .slice(0, 8)
    .replace(/[\uD800-\uDBFF]$/, '')
  const head = clause.length >= 1 && clause.length <= 10 ? clause.trim() : beginning
  const word = words[Math.floor(Math.random() * words.length)]
  const day = `${today.getMonth() + 1}月${today.getDate()}日·${word}`
  return [style, head.length >= 2 ? head : day].filter(Boolean).join('·')
}
