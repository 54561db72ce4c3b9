import { onUnmounted, ref } from 'vue'
import { onPageHide, onPageShow } from '@/shell/pages/hooks'
import { secondsExpected } from '@/works/kinds'
import type { WorkItem } from '@/works/records'

/** When we first saw the works whose submission the service does not time. */
const firstSeen = new Map<string, number>()

function startOf({ key, time }: WorkItem, now: number): number {
  // The phone's clock may be behind the service's.
  if (time) return Math.min(time, now)
  if (!firstSeen.has(key)) firstSeen.set(key, now)
  return firstSeen.get(key)!
}

/** How long the user still has to wait for an unfinished work. */
export function waitingText(work: WorkItem, now = Date.now()): string {
  const end = startOf(work, now) + secondsExpected(work) * 1000
  const left = Math.max(0, Math.floor((end - now) / 1000))
  if (!left) return work.status === 'pending' ? '排队中，请稍候…' : '生成中，请稍候…'
  const minutes = Math.floor(left / 60)
  return `预计等待:${minutes ? `${minutes}分` : ''}${left % 60}秒`
}

/** The time, every second while the page is in view. */
export function useClock() {
  const now = ref(Date.now())
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)
  onPageShow(() => {
    stop()
    now.value = Date.now()
    timer = setInterval(() => (now.value = Date.now()), 1000)
  })
  onPageHide(stop)
  onUnmounted(stop)
  return now
}
