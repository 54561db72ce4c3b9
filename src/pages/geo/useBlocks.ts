import { shallowRef, watch } from 'vue'
import { type ReportBlock, readBlocks } from './blocks'

/** What stands in a text with markup, once it has been read. */
export function useBlocks(html: () => string) {
  const blocks = shallowRef<ReportBlock[]>([])
  watch(
    html,
    async (text) => {
      const read = await readBlocks(text).catch((error: unknown) => {
        console.warn('[GEO]', error)
        // What reads it did not come: the words themselves are better than nothing.
        return [{ type: 'p' as const, text: text.replace(/<[^>]*>/g, '').trim() }]
      })
      if (text === html()) blocks.value = read
    },
    { immediate: true },
  )
  return blocks
}
