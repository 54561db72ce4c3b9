import { onUnmounted, ref } from 'vue'
import { travelTime } from '@/points/ledger'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { showProgress } from '@/shell/dialogs/loading'
import { running } from '@/shell/running'
import { type OpenCharge, openCharges } from './openCharges'

/** One use of a tool, from its charge to its result. One that is cut off before stays paid, and the next is free. */
export function useOpenCharge(toolId: string) {
  const user = useUserStore()
  /** The next use is paid already. */
  const isOwed = ref(false)
  let current: { id: string; end: () => void } | undefined
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))

  const hold = (id: string) => (current = { id, end: running.start(id) })
  function letGo() {
    current?.end()
    current = undefined
  }

  /** Call it just before the service is asked for the charge. */
  function begin(charge: Pick<OpenCharge, 'amount' | 'before'>) {
    hold(openCharges.open({ ...charge, toolId, until: Date.now() + travelTime }))
  }
  const note = (news: Partial<OpenCharge>) => current && openCharges.note(current.id, news)

  /** Goes on with one that was made and came to nothing, if there is one. The cover with this signal says what takes time. */
  async function takeOwed(signal?: AbortSignal): Promise<boolean> {
    letGo()
    showProgress(signal, '正在确认是否已扣费')
    const owed = await openCharges.findOwed(toolId).finally(() => showProgress(signal))
    if (owed) hold(owed.id)
    return owed !== undefined
  }

  /** The user has the result, or was not charged. */
  function finish() {
    if (current) openCharges.close(current.id)
    letGo()
    isOwed.value = false
  }

  /** The use came to nothing. A charge without a number cannot be given back, and pays for the next one. */
  function fail() {
    const charge = openCharges.all().find(({ id }) => id === current?.id)
    if (charge?.logId) openCharges.note(charge.id, { stage: 'failed' })
    letGo()
  }

  async function tellOwed() {
    const wasOwed = isOwed.value
    const owed = user.hasLogin() ? await openCharges.findOwed(toolId).catch(() => undefined) : undefined
    isOwed.value = owed !== undefined
    if (owed && !wasOwed && !hasLeft)
      dialogs.toast({ title: '已扣费但没有得到结果，再用一次不再扣费', duration: 4000 })
  }

  return {
    isOwed,
    begin,
    note,
    takeOwed,
    finish,
    fail,
    tellOwed,
    hasLeft: () => hasLeft || running.isCutOff(),
  }
}
