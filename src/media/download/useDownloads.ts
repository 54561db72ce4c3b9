/*
 * Runs downloads for one card and reports how they end. Both entry points call `begin`, which
 * aborts the previous run, resets the shared `state` and opens the card. The run's signal then
 * goes through downloading and saving. Every later change to the card depends on that signal,
 * because an ended run may still get results while a newer run owns the card and `state`.
 */
import { onScopeDispose, reactive } from 'vue'
import { dialogs } from '@/shell/dialogs'
import { mediaKind } from '@/utils/mediaUrl'
import { pause } from '@/utils/pause'
import { countOf, offerLink, tellResult } from './notSaved'
import { download, type DownloadKind, DownloadRefused, save, saveOrRetry } from './saveMedia'
import { saveMissing } from './saveMissing'

const say = (title: string) => dialogs.toast({ title, duration: 2500 })
const saySuccess = (title: string) => dialogs.toast({ title, icon: 'success' })

/**
 * Downloads media and saves them, one run at a time. The user or a newer run can end it; it then leaves the card
 * alone, whatever still comes of it.
 */
export function useDownloads(card: { open(): void; close(): void }) {
  const state = reactive({
    kind: 'image' as DownloadKind,
    phase: 'downloading' as 'downloading' | 'saving' | 'saved',
    percent: 0,
    /** Number of files, and the place of the one in work. */
    total: 1,
    index: 0,
  })
  let run = new AbortController()

  function begin(kind: DownloadKind, total = 1) {
    run.abort()
    run = new AbortController()
    const { signal } = run
    Object.assign(state, { kind, total, phase: 'downloading', percent: 0, index: 0 })
    card.open()
    const showPercent = (percent: number) => {
      // Each file has an equal share of the bar. With four files, the second one (index 1) at 50
      // percent gives (100 + 50) / 4 = 37.5, shown as 37.
      if (!signal.aborted) state.percent = Math.floor((state.index * 100 + percent) / state.total)
    }
    return { signal, showPercent }
  }

  /** Resolves to whether the file lies on the phone now. Otherwise the user has read why, or has ended it. */
  async function downloadStart(url: string, kind = mediaKind(url)): Promise<boolean> {
    const { signal, showPercent } = begin(kind)
    try {
      const path = await download(url, signal, showPercent)
      // The catch below reads this phase: a failure before this line is told as a network problem,
      // a later one as a problem with saving.
      Object.assign(state, { phase: 'saving', percent: 100 })
      await saveOrRetry(path, url, kind, signal)
      // Saving may still succeed after the run was ended. Throwing here leads to the early return
      // in the catch, so the card and `state` stay untouched.
      signal.throwIfAborted()
      state.phase = 'saved'
      card.close()
      saySuccess('保存成功')
      return true
    } catch (error) {
      if (signal.aborted) return false
      card.close()
      if (error instanceof DownloadRefused)
        say(error.statusCode === 200 ? '下载失败，请稍后重试' : `下载失败(${error.statusCode})`)
      else if (state.phase === 'downloading') void offerLink(url, '下载失败，请检查网络后重试')
      else void offerLink(url, '无法直接保存，已为您复制下载链接，请在手机浏览器中打开并长按保存')
      return false
    }
  }

  async function downloadBatch(urls: string[], kind: DownloadKind = 'image') {
    const files = urls.filter(Boolean)
    if (!files.length) return say('暂无可保存的图片')
    const { signal, showPercent } = begin(kind, files.length)
    const { saved, total, isClosed } = await saveMissing(files, signal, async (url, index, total) => {
      Object.assign(state, { index, total })
      // Moves the bar to the start of this file's share, since `index` has just changed.
      showPercent(0)
      await save(await download(url, signal, showPercent), url, kind)
    })

    if (saved === total && !signal.aborted) {
      Object.assign(state, { phase: 'saved', percent: 100 })
      await pause(300)
    }
    // Whoever ended the run has already dealt with the card, so it isn't closed here. The user
    // only hears how many files were saved before, if there were any.
    if (signal.aborted) return saved ? say(`已停止，已保存 ${countOf(saved, kind)}`) : undefined
    card.close()
    tellResult(saved, total, isClosed, kind)
  }

  async function cancel() {
    const asked = run
    const { confirm } = await dialogs.modal({ title: '取消', content: '是否确认取消？' })
    // A newer run may have begun while the dialog was open. The answer was meant for the old one,
    // so it must not stop the new one.
    if (!confirm || asked !== run) return
    run.abort()
    card.close()
  }

  onScopeDispose(() => run.abort())
  return { state, downloadStart, downloadBatch, cancel }
}
