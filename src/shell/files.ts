/**
 * Handles of local files. A handle works as the address of a picture or a player and ends in the file's real
 * name, so that code can test its ending.
 */
const files = new Map<string, File>()

export function handleOf(file: File): string {
  const handle = `${URL.createObjectURL(file)}#/${file.name}`
  files.set(handle, file)
  return handle
}

export const fileOf = (handle: string): File | undefined => files.get(handle)

/** Frees a file that no page shows any more. */
export function forgetFile(handle: string) {
  if (files.delete(handle)) URL.revokeObjectURL(handle.split('#')[0]!)
}

/** Whether this is the handle of a file on the phone, and not an address. After a reload the file is gone. */
export const isLocalFile = (url: string) => url.startsWith('blob:')

/** Pictures that were stored from this phone, by their addresses. They are shown from here, without a download. */
const stored = new Map<string, string>()
const mostStored = 20

export function keepStored(address: string, handle: string) {
  stored.set(address, handle)
  const [oldest] = stored
  if (stored.size <= mostStored || !oldest) return
  stored.delete(oldest[0])
  forgetFile(oldest[1])
}
export const fileStoredAt = (address: string): string | undefined => stored.get(address)
