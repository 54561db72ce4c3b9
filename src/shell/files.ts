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
