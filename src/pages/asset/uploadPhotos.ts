/*
 * Uploads photos in sequence behind a progress dialog that can be cancelled, then sums up the
 * result in one toast. Each photo ends as stored, refused by moderation, failed, or unknown, and
 * one that fails does not hold up the rest. These tallies are shared between the upload step and
 * the summary, which must wait until the loop is over.
 */
import { uploadFile } from '@/media/upload'
import { ApiError } from '@/service/http'
import { failureText } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { showProgress, withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { forgetFile } from '@/shell/files'

const say = (title: string) => dialogs.toast({ title, duration: 2500 })

/**
 * Puts photos into a folder of the library, one after another, and tells how it went. Resolves to how many are there,
 * or may be.
 */
export async function uploadPhotos(paths: string[], folder: string): Promise<number> {
  const refusals: string[] = []
  const failures: string[] = []
  let stored = 0
  let unknown = 0

  async function store(path: string, place: number, signal: AbortSignal) {
    // Turns true at 100 percent: from then on the service may have the photo, even if no answer
    // comes back.
    let hasLeft = false
    try {
      await uploadFile(path, 'image', {
        folder,
        signal,
        onProgress: (percent) => (hasLeft = percent === 100),
      })
      stored++
    } catch (error) {
      // A cancel has to get out of this catch. Otherwise it would count as a failure and the loop
      // would go on to the next photo.
      signal.throwIfAborted()
      console.warn('上传失败:', error)
      // A gateway's error page, in place of an answer, says nothing either.
      const isAnswered = error instanceof ApiError && !error.statusCode
      // A photo fully sent whose connection then breaks is unknown. With an ApiError that has no
      // statusCode the service did answer, so it goes on to the refusals and failures.
      if (hasLeft && !isAnswered) unknown++
      else if (error instanceof ApiError && error.__moderationBlocked)
        refusals.push(error.message || '该图片不符合平台规范，请更换后重试')
      else if (String(error).includes('timeout')) failures.push(`文件${place}上传超时，请检查网络后重试`)
      else failures.push(failureText(error, '请检查网络后重试'))
    } finally {
      forgetFile(path)
    }
  }

  try {
    await withLoading('上传中 0%', async ({ signal }) => {
      for (const [index, path] of paths.entries()) {
        await store(path, index + 1, signal)
        // Counts stored photos, not tried ones: with 1 of 3 stored it shows 33%, and a failure
        // leaves the number as it was.
        showProgress(signal, `上传中 ${Math.round((stored / paths.length) * 100)}%`)
      }
    })
  } catch (error) {
    if (wasCancelled(error)) return stored
    throw error
  }
  const lost = unknown ? `${unknown} 张没有收到结果，请在列表中查看是否成功` : ''
  // Refusals come before every other outcome, and the first one's reason speaks for them all.
  if (refusals.length) say(`${refusals.length} 张未通过审核，已跳过：${refusals[0]}`)
  else {
    const outcome = stored ? `上传完成，成功 ${stored}/${paths.length}` : !lost && '上传失败'
    // One stored and one failed of two gives "上传完成，成功 1/2：" and the reason. With none stored but
    // some unknown, outcome is false and is filtered out, so the sentence about the missing
    // results stands alone.
    say([outcome, lost || failures.find(Boolean)].filter(Boolean).join('：'))
  }
  return stored + unknown
}
