import { fileOf } from '@/shell/files'

/** Files that this run of the app has stored, by their addresses. */
const stored = new Map<string, string>()

export const markOf = ({ name, size }: File) => `${name} ${size}`

export const noteStored = (address: string, file: File) => stored.set(address, markOf(file))

/**
 * What a picked file keeps when it is picked and stored once more, and so gets another address: its name and size.
 * Undefined for any other text.
 */
export function fileMark(address: string): string | undefined {
  const file = fileOf(address)
  return file ? markOf(file) : stored.get(address)
}
