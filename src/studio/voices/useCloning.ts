import { reactive, toRefs } from 'vue'
import { storeAfterLogin } from '@/account/afterLogin'
import { useLoginGate } from '@/account/useLoginGate'
import { hasPersonConsent } from '@/media/pick/personConsent'
import { storeKept, type UploadKind, type UploadOptions } from '@/media/upload'
import { type ExplainedRefusal, explainFailure } from '@/service/explainedRefusals'
import { ApiError, mayHaveRun } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { showProgress, withLoading } from '@/shell/dialogs/loading'
import { forgetFile } from '@/shell/files'
import { usePolling } from '@/utils/usePolling'

export interface CloningSettings<Item> {
  consent?: {
    type: 'face' | 'voice'
    /** Such as "声音复刻（音色克隆）". */
    purpose: string
    /** What the user reads after a no. */
    refusal: string
  }
  /** Asks for the user's list anew and looks for the new one; undefined while the list lacks it. */
  find(id: string): Promise<Item | undefined>
  /** The list holds it now. It is not called when the user has left the page. */
  choose(item: Item): void
  /** When it is still missing after ten looks. */
  late?: string
}

export interface Sample {
  /** Handle of the file. */
  path: string
  kind: UploadKind
  route?: UploadOptions['route']
  /** Makes the stored sample into an avatar or a voice and answers its id. */
  save(url: string): Promise<string>
  /** Covers the page with these words. Without them the page itself shows `stage` and `percent`. */
  loading?: string
  refusals?: readonly ExplainedRefusal[]
  /** For a failure without words. */
  failed?: string
}

const mostLooks = 10

/** The road from a sample to an avatar, a photo avatar or a voice of the user's own. */
export function useCloning<Item>({ consent, find, choose, late }: CloningSettings<Item>) {
  const { withLogin } = useLoginGate()
  const state = reactive({
    stage: '' as '' | 'uploading' | 'saving',
    /** Of the upload. */
    percent: 0,
  })
  /** The attempt that the page shows. One that was left to itself goes on without it. */
  let current: { cancel(): void; leave(): void } | undefined

  /** The newest one that is saved but not listed yet. */
  let awaited: { id: string; looks: number } | undefined
  const { restart, stop } = usePolling(look, 3000, () => awaited !== undefined)
  async function look() {
    const wanted = awaited
    if (!wanted) return stop()
    const item = await find(wanted.id).catch(() => undefined)
    if (wanted !== awaited || (!item && ++wanted.looks < mostLooks)) return
    awaited = undefined
    if (item) choose(item)
    else if (late) dialogs.toast({ title: late, duration: 3000 })
  }

  /** Without an answer it may have been saved. Who tries again at once would have it twice. */
  async function lookFor(error: unknown): Promise<never> {
    if (!mayHaveRun(error)) throw error
    await find('').catch(() => undefined)
    throw new ApiError('网络中断，可能已经保存。请先查看列表，没有时再试')
  }

  async function clone(sample: Sample): Promise<boolean> {
    const { path, kind, route, save, loading, refusals = [], failed = '保存失败，请重试' } = sample
    if (current) return false
    const cancellation = new AbortController()
    let leave = () => {}
    const isLeft = new Promise<false>((resolve) => (leave = () => resolve(false)))
    const attempt = { cancel: () => cancellation.abort(), leave }
    current = attempt
    Object.assign(state, { stage: 'uploading', percent: 0 })
    const show = (now: Partial<typeof state>) => current === attempt && Object.assign(state, now)
    function end() {
      show({ stage: '' })
      if (current === attempt) current = undefined
    }

    async function send(signal: AbortSignal, letGo = () => {}) {
      const onProgress = (percent: number) => {
        show({ percent })
        showProgress(signal, `上传中 ${percent}%`)
      }
      // The user finds the sample in their asset library. It is not sent again after a refusal.
      const id = await storeAfterLogin(async () => {
        const url = await storeKept(path, kind, { route, folder: '', signal, onProgress })
        show({ stage: 'saving' })
        showProgress(signal)
        letGo()
        return save(url).catch(lookFor)
      })
      awaited = { id, looks: 0 }
      forgetFile(path)
      restart()
      return true
    }
    const isSaved = loading
      ? withLoading(loading, ({ signal, letGo }) => send(signal, letGo))
      : send(cancellation.signal)
    const isDone = isSaved.catch((error) => {
      void explainFailure(error, refusals, failed)
      return false
    })
    return Promise.race([isDone.finally(end), isLeft])
  }

  return reactive({
    ...toRefs(state),
    /** Signed in and with the user's consent, runs the action: it opens the sheet. */
    begin: (action: () => void) =>
      withLogin(async () => {
        if (await hasPersonConsent(consent)) action()
      }),
    /** The typed name, or the proposed one if the user takes it. Undefined: they want to type one. */
    async nameOf(typed: string, proposed: string, title: string): Promise<string | undefined> {
      if (typed.trim()) return typed.trim()
      const { confirm } = await dialogs.modal({
        title: '提示',
        content: `未填写${title}，系统自动生成【${proposed}】，是否确认使用？`,
        confirmText: '确认',
        cancelText: '取消',
      })
      return confirm ? proposed : undefined
    },
    /**
     * Uploads and saves the sample. True: it is saved, and its sheet can be closed and emptied. False: it failed, which
     * the user has read, or was cancelled, or the user has left it to itself; then its end concerns no sheet any more.
     */
    clone,
    /** Drops it, at any moment before it is being saved. */
    cancel: () => state.stage === 'uploading' && current?.cancel(),
    /** "稍后回来查看": it goes on by itself, and the next one can begin. */
    leave() {
      current?.leave()
      current = undefined
      state.stage = ''
    },
  })
}
