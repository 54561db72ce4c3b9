import { fileOf } from '@/shell/files'

/** What lies at the addresses that this run of the app has got from the service. */
const marks = new Map<string, string>()

export const markOf = ({ name, size }: File) => `${name} ${size}`

export const noteStored = (address: string, file: File) => marks.set(address, markOf(file))
/** The service has made this of what the user has chosen: `source` tells all of that which stands nowhere else. */
export const noteMade = (result: string, source = '') => marks.set(result, source)

/**
 * What a picked file keeps when it is picked and stored once more, and so gets another address: its name and size.
 * Whatever was made stands for its source. Undefined for any other text.
 */
export function fileMark(address: string): string | undefined {
  const file = fileOf(address)
  return file ? markOf(file) : marks.get(address)
}
