import { ApiError } from '@/service/http'
import { showProgress } from '@/shell/dialogs/loading'
import { unlessCancelled } from '@/shell/failure'
import { fileOf, isLocalFile } from '@/shell/files'
import type { Fields } from '@/utils/values'
import { noteStored } from './fileMark'
import { uploadToObjectStore } from './objectStore'
import type { StoreRoute } from './routes'
import { uploadToService } from './service'

export { storeRoutes, type StoreRoute } from './routes'

export type UploadKind = 'image' | 'video' | 'audio'

/** In bytes, for the largest size of a file. */
export const megabyte = 1_048_576

export interface UploadOptions {
  /** Straight to the object store; without it the file goes through the service. */
  route?: StoreRoute
  /**
   * Through the service: the user finds the file in this folder of their asset library, or outside its folders ("").
   * Without it the library does not show the file.
   */
  folder?: string
  /** Through the service: what else it wants to know of this page's files. */
  form?: Fields
  onProgress?: (percent: number) => void
  /** Through the service: milliseconds that it may take. */
  timeout?: number
  /** Ends the upload, which then rejects like a picker that was cancelled. */
  signal?: AbortSignal
}

/** Stores a local file and resolves to its absolute address. */
export async function uploadFile(path: string, kind: UploadKind, options: UploadOptions = {}) {
  const file = fileOf(path)
  const address = await unlessCancelled(send(path, kind, options), options.signal)
  if (file) noteStored(address, file)
  return address
}

async function send(path: string, kind: UploadKind, options: UploadOptions) {
  const { route, signal } = options
  signal?.throwIfAborted()
  if (!route) return uploadToService(path, options)
  try {
    return await uploadToObjectStore(path, kind, route, options)
  } catch (error) {
    const isRefused = error instanceof ApiError && error.__moderationBlocked
    if (!route.fallback || isRefused || signal?.aborted) throw error
    console.warn('[上传] 改由服务上传', error)
    return uploadToService(path, options)
  }
}

const kept = new Map<string, Promise<string>>()

/**
 * The address of a file that the form has kept for the submit. The first call stores the file; a retry, or the next
 * copy, gets the same address. What has an address already keeps it. The cover of the submit tells the progress.
 */
export async function storeKept(url: string, kind: UploadKind, options?: UploadOptions): Promise<string> {
  if (!isLocalFile(url)) return url
  return kept.get(url) ?? keep(url, kind, options)
}

function keep(handle: string, kind: UploadKind, options: UploadOptions = {}) {
  if (!fileOf(handle)) throw new ApiError('文件已失效，请重新选择')
  const { signal } = options
  const onProgress = (percent: number) => showProgress(signal, `上传中 ${percent}%`)
  const address = uploadFile(handle, kind, { onProgress, ...options }).finally(() => showProgress(signal))
  kept.set(handle, address)
  address.catch(() => kept.delete(handle))
  return address
}
