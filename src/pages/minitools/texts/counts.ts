/** What stands in a text. The length and everything that follows from it count an emoji as two. */
export function countText(text: string) {
  const count = (pattern: RegExp) => text.match(pattern)?.length ?? 0
  const total = text.length
  const solid = text.replace(/\s/g, '').length
  const chinese = count(/[\u4e00-\u9fa5]/g)
  const english = count(/[A-Za-z]+/g)
  const words = chinese + english
  return {
    total,
    solid,
    blanks: total - solid,
    chinese,
    english,
    words,
    digits: count(/\d/g),
    marks: count(/[，。！？、；：（）《》【】…—,.!?;:'"()[\]<>]/g),
    lines: text ? text.split('\n').length : 0,
    paragraphs: text.split(/\n\s*\n/).filter((part) => part.trim()).length,
    /** To read it, at 300 words a minute. */
    minutes: words && Math.max(1, Math.round(words / 300)),
  }
}
