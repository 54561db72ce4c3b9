import { computed, reactive, watch } from 'vue'
import { showFailure } from '@/service/showFailure'
import { type Hold, withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { pageStack } from '@/shell/pages'
import { usePage } from '@/shell/pages/hooks'
import { useSingleWork } from '@/studio/singleWork'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { tellEnd } from './tellEnd'
import { useLastResult } from './useLastResult'
import { type BilledTool, useToolboxBilling } from './useToolboxBilling'

/** What a tap on the run button does. */
export interface ToolRun<Result> {
  tool: BilledTool
  /**
   * In this order after the tap, before anything is paid: a text stops the run and is told, a function may ask and
   * tell by itself.
   */
  checks?: () => (string | false | undefined | (() => boolean | Promise<boolean>))[]
  /** All that the result depends on. */
  input: () => unknown
  /** What it throws is told. The signal is that of the cover, for its progress. */
  make: (signal: AbortSignal) => Result | Promise<Result>
  /** Says why this result is worth nothing to the user. */
  worthless?: (result: Result) => string | false
  /** The user has the result, new or once more. What it answers is said. */
  done?: (result: Result) => string | void
  /** Seconds in which the same input is not paid again; a day when not given. */
  lasts?: number
  /** What covers the page from the tap to the result. */
  loading: string
  /** Said when `make` fails without a reason that users can read. */
  failed?: string
  /** Said to whoever has left before the end. */
  ended?: string
}

/**
 * One use of a charged tool at a time, on all visits: who comes back before it has ended waits for its result. A charge
 * pays for one result of one input: what brings none is given back, and the same input shows it again. The page is
 * covered meanwhile, so nothing changes behind a check.
 */
export function useToolRun<Result>({
  tool,
  checks = () => [],
  input,
  make,
  worthless,
  done,
  lasts = 86_400,
  loading,
  failed = '处理失败，请重试',
  ended,
}: ToolRun<Result>) {
  const page = usePage()
  const billing = useToolboxBilling(tool)
  const work = useSingleWork(tool.toolId)
  const inputText = computed(() => JSON.stringify(input()))
  const last = useLastResult<Result>(tool.toolId, () => inputText.value)
  // Under a new text an old result would look like its own. The settings for a picture are tried out beside it.
  if (tool.cat !== 'image') watch(inputText, last.hideOld)

  function tell(result: Result) {
    const words = worthless?.(result) || done?.(result)
    if (words) uiKit.toast(words)
  }

  async function use({ signal, letGo }: Hold) {
    for (const check of checks()) if (typeof check === 'function' && !(await check())) return
    if (signal.aborted) return
    // From here on points may be taken. Whoever leaves finds the result at the next visit.
    letGo()
    if (!(await billing.check(signal))) return
    last.hide()
    const text = inputText.value
    try {
      const result = await make(signal)
      const isWorthless = Boolean(worthless?.(result))
      // It is drawn before the cover lifts: both at once would hold the page up.
      const drawn = pause(50)
      const until = Date.now() + lasts * 1000
      const isKept = await last.keep({ input: text, result, until }, isWorthless)
      const isThere = pageStack.isOpen(page.id)
      // One that nobody has and nobody will find is not paid for.
      if (isKept || (isThere && !isWorthless)) billing.finish()
      else void billing.refund()
      await drawn
      if (isWorthless || (isKept && isThere)) tell(result)
      else if (isKept) tellEnd(tool, page, ended)
      else if (isThere) uiKit.toast('结果没能存在手机里，离开前请先保存到相册')
      else uiKit.toast(`「${tool.toolName}」的结果没能存在手机里，本次不扣积分`)
    } catch (error) {
      void billing.refund()
      throw error
    }
  }

  async function start() {
    if (work.isBusy.value || billing.shortage.isOpen) return
    const fault = checks().find(Boolean)
    if (typeof fault === 'string') return uiKit.toast(fault)
    const made = last.current.value ?? last.unseen()
    if (made) {
      await last.show(made)
      if (made.input === inputText.value) return tell(made.result)
      return uiKit.toast('这是离开时做好的结果，再点一次开始新的')
    }
    try {
      await work.run(tool.toolName, () => withLoading(loading, use, { page }))
    } catch (error) {
      if (!wasCancelled(error)) showFailure(error, failed)
    }
  }

  const costLabel = computed(() => (last.current.value ? '本次不扣积分' : billing.costLabel))
  const { result, begin, hide, isAside, isCurrent, isNew } = last
  const showLast = () => last.show()
  return {
    result,
    begin,
    hide,
    run: reactive({ isBusy: work.isBusy, start, billing, costLabel, isAside, isCurrent, isNew, showLast }),
  }
}
export type ToolRunState = ReturnType<typeof useToolRun>['run']
