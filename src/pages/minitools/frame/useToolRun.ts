import { reactive, ref } from 'vue'
import { showFailure } from '@/service/showFailure'
import { withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { closeOnBack, usePage } from '@/shell/pages/hooks'
import { untilSeen } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { type BilledTool, useToolboxBilling } from './useToolboxBilling'

/** What a tap on the run button does. */
export interface ToolRun {
  tool: BilledTool
  /**
   * In this order after the tap, before anything is paid: a text stops the run and is told, a function may ask and
   * tell by itself.
   */
  checks?: () => (string | false | undefined | (() => boolean | Promise<boolean>))[]
  /** Makes the result. What it throws is told; the use stays paid. The signal is that of the cover, for its progress. */
  run: (signal: AbortSignal) => unknown
  /** What covers the page from the tap to the result. */
  loading: string
  /** Said when `run` fails without a reason that users can read. */
  failed?: string
}

/** One use of a charged tool at a time. The page is covered meanwhile, so nothing changes behind a check. */
export function useToolRun({ tool, checks = () => [], run, loading, failed = '处理失败，请重试' }: ToolRun) {
  const page = usePage()
  const billing = useToolboxBilling(tool)
  const isBusy = ref(false)
  /** The result may be paid for, and would be lost with the page. */
  const isAtStake = ref(false)
  closeOnBack(isAtStake, () => {
    isAtStake.value = false
    uiKit.toast('正在处理，再次返回将放弃本次结果')
  })

  async function start() {
    if (isBusy.value || billing.shortage.isOpen) return
    const fault = checks().find(Boolean)
    if (typeof fault === 'string') return uiKit.toast(fault)
    isBusy.value = true
    try {
      await withLoading(
        loading,
        async ({ signal, letGo }) => {
          for (const check of checks()) if (typeof check === 'function' && !(await check())) return
          if (signal.aborted) return
          // From here on points may be taken.
          letGo()
          isAtStake.value = true
          if (!(await billing.check(signal))) return
          try {
            await run(signal)
            billing.finish()
          } catch (error) {
            billing.finish(error)
            throw error
          }
        },
        { page },
      )
      isAtStake.value = false
      await untilSeen()
    } catch (error) {
      if (!wasCancelled(error)) showFailure(error, failed)
    } finally {
      isBusy.value = false
      isAtStake.value = false
    }
  }

  return reactive({ isBusy, start, billing })
}
export type ToolRunState = ReturnType<typeof useToolRun>
