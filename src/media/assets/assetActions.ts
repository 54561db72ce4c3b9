import { askService } from '@/service/askService'
import { mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { confirmDeletion } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import type { Fields } from '@/utils/values'
import type { AssetItem } from './useAssetList'

/** Changes something in the library behind a cover. Undefined: its answer was lost. */
export async function changeAssets(
  method: string,
  params: Fields,
  words: { running: string; done: string; failed: string },
): Promise<boolean | undefined> {
  try {
    await withLoading(words.running, ({ letGo }) => {
      letGo()
      return askService(method, params, { verb: 'post' })
    })
    uiKit.toast(words.done)
    return true
  } catch (error) {
    if (!mayHaveRun(error)) {
      showFailure(error, words.failed)
      return false
    }
    uiKit.toast('没有收到结果，请在列表中查看是否成功')
    return undefined
  }
}

/** Asks first, and deletes one file or several. Resolves to whether they are gone. */
export async function deleteAssets(ids: AssetItem['id'][], question: string, isOne = false) {
  if (!(await confirmDeletion(question))) return false
  const words = { running: '删除中...', done: '删除成功', failed: '删除失败' }
  const answer = await (isOne
    ? changeAssets('Asset.Delete', { id: ids[0] }, words)
    : changeAssets('Asset.BatchDelete', { ids: JSON.stringify(ids) }, words))
  // Another phone may have deleted what was refused.
  if (answer === false) events.emit('asset-deleted', {})
  return answer
}

/** What a full-screen preview tells of a file. */
export interface AssetPreviewItem {
  id: AssetItem['id']
  url: string
  type: string
  file_name: string
  file_size_text: string
  created_at: string
}

export const canPreview = ({ file_type, file_url }: AssetItem) =>
  (file_type === 'image' || file_type === 'video') && file_url !== ''

const mostOnEachSide = 50

/** The tapped file among its neighbours. A preview of thousands would be slow, and its address too long. */
export function previewAround(assets: AssetItem[], { id }: AssetItem) {
  const place = assets.findIndex((asset) => asset.id === id)
  const start = Math.max(0, place - mostOnEachSide)
  const list = assets.slice(start, place + mostOnEachSide + 1).map((asset): AssetPreviewItem => ({
    id: asset.id,
    url: siteConfig.fullUrl(asset.file_url),
    type: asset.file_type,
    file_name: asset.file_name,
    file_size_text: asset.file_size_text,
    created_at: asset.created_at,
  }))
  return { index: place - start, list }
}
