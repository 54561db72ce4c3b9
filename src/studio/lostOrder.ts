import { createTask, mayHaveRun, type Task, type TaskRequest } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { visitStorage } from '@/shell/storage'

/** Asks whoever sends again what may have been paid already. */
export async function mayPayAgain(content: string, confirmText: string): Promise<boolean> {
  const { confirm } = await dialogs.modal({
    title: '可能重复扣费',
    content,
    confirmText,
    cancelText: '取消',
  })
  return confirm
}

/** An order as it was sent from this place when its answer was lost: the same one sent again could be paid twice. */
export function lostOrder(order: object, place: string) {
  const key = `uncertain:${place}`
  const isNoted = (sent: object) => visitStorage.get(key) === JSON.stringify(sent)
  /** `sent` is the order as it left the phone, if it may have changed since. */
  const note = (sent = order) => visitStorage.set(key, JSON.stringify(sent))
  /** Leaves the note alone if another order than `sent` has taken its place. */
  const forget = (sent?: object) => void ((!sent || isNoted(sent)) && visitStorage.remove(key))
  return {
    note,
    forget,
    /** Remembers it until a clear answer has come, also over a reload. */
    async send({ onLeave, ...request }: TaskRequest): Promise<Task> {
      let hasLeft = false
      const leave = () => {
        onLeave?.()
        hasLeft = true
        note()
      }
      try {
        const task = await createTask({ ...request, onLeave: leave })
        forget()
        return task
      } catch (error) {
        if (hasLeft && !mayHaveRun(error)) forget()
        throw error
      }
    },
    /** Whether it may be sent. The user is asked if it is the lost one. */
    async mayGo(): Promise<boolean> {
      if (!isNoted(order)) return true
      const content = '上次提交没有收到结果，可能已扣除积分。相同的内容仍要再次提交吗？'
      const isAgreed = await mayPayAgain(content, '再次提交')
      if (isAgreed) forget()
      return isAgreed
    },
  }
}
