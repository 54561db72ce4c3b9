import { ShellFailure } from '@/shell/failure'
import { ApiError } from '@/utils/http'
import { uploadToObjectStore } from './objectStore'
import type { StoreRoute } from './routes'
import { uploadToService } from './service'

export { storeRoutes, type StoreRoute } from './routes'

export type UploadKind = 'image' | 'video'

/** What the picker knows of a video; 0 when it does not. */
export interface UploadMeta {
  /** Seconds. */
  duration: number
  /** Bytes. */
  size: number
}

/** A page's own way to store a picked file; resolves to its address. */
export type UploadHandler = (path: string, kind: UploadKind, meta?: UploadMeta) => Promise<string>

export interface UploadOptions {
  /** Straight to the object store; without it the file goes through the service. */
  route?: StoreRoute
  onProgress?: (percent: number) => void
  /** Ends an upload to the object store; it then rejects like a picker that was cancelled. */
  signal?: AbortSignal
}

/** Stores a local file and resolves to its absolute address. */
export async function uploadFile(path: string, kind: UploadKind, options: UploadOptions = {}) {
  const { route, onProgress, signal } = options
  if (!route) return uploadToService(path, onProgress)
  try {
    const address = await uploadToObjectStore(path, kind, route, options)
    signal?.throwIfAborted()
    return address
  } catch (error) {
    if (signal?.aborted) throw new ShellFailure('upload', 'cancel')
    const isRefused = error instanceof ApiError && error.__moderationBlocked
    if (!route.fallback || isRefused) throw error
    console.warn('[上传] 改由服务上传', error)
    return uploadToService(path, onProgress)
  }
}
