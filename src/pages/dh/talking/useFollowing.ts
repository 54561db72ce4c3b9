import { askRecord } from '@/service/askService'
import { jobState } from '@/service/jobState'
import type { Task } from '@/service/tasks'
import { usePolling } from '@/utils/usePolling'

const longest = 30 * 60_000

/**
 * Asks how the jobs of this visit are doing while the page is in view, until each has ended, subtitles included. The
 * works tell the user; here nothing is shown.
 */
export function useFollowing(method: string) {
  let jobs: { id: string; since: number }[] = []

  async function ask({ id }: (typeof jobs)[number]) {
    const { status, subtitle_status } = await askRecord(method, { search_id: id })
    // A video without subtitles tells no state of them.
    const parts = [status, ...(subtitle_status ? [subtitle_status] : [])]
    if (parts.every((part) => jobState(part) !== 'running')) jobs = jobs.filter((job) => job.id !== id)
  }
  async function askAll() {
    jobs = jobs.filter(({ since }) => Date.now() - since < longest)
    await Promise.allSettled(jobs.map(ask))
    if (!jobs.length) stop()
  }
  const { restart, stop } = usePolling(askAll, 10_000, () => jobs.length > 0)

  return function follow({ id }: Task) {
    if (!id || jobs.some((job) => job.id === id)) return
    jobs.push({ id, since: Date.now() })
    restart()
  }
}
