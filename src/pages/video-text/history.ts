import { ownNote } from '@/service/session/ownNote'

export interface ExtractHistoryEntry {
  text: string
  /** As it is shown. */
  time: string
}

const longest = 50
const note = ownNote<{ texts: ExtractHistoryEntry[] }>('extract_text_history')

/** The texts that this account has had written down, the newest first. */
export const readHistory = (): ExtractHistoryEntry[] => note.read().texts ?? []

export const addToHistory = (text: string) =>
  note.change(({ texts = [] }) => ({
    texts: [{ text, time: new Date().toLocaleString('zh-CN') }, ...texts].slice(0, longest),
  }))

export const clearHistory = note.remove
