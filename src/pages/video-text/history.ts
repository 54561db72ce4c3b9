import { useUserStore } from '@/service/user'
import { storage } from '@/shell/storage'
import { asText, rowsOf } from '@/utils/values'

export interface ExtractHistoryEntry {
  text: string
  /** As it is shown. */
  time: string
}

const key = 'extract_text_history'
const longest = 50

const stored = () => rowsOf(storage.get(key))

/** The texts that this phone's user has had written down, the newest first. A visitor sees none. */
export const readHistory = (): ExtractHistoryEntry[] =>
  useUserStore().isOwner ? stored().map(({ text, time }) => ({ text: asText(text), time: asText(time) })) : []

export const addToHistory = (text: string) =>
  storage.set(key, [{ text, time: new Date().toLocaleString('zh-CN') }, ...stored()].slice(0, longest))

export const clearHistory = () => storage.remove(key)
