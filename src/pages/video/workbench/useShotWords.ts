import { useTemplateRef } from 'vue'
import { ApiError } from '@/service/http'
import { findRefused } from '@/studio/checks'

/**
 * Has the words of a film looked at before it is paid for: a single refused one costs the whole film. The page's list of
 * shots is its ref "shots".
 */
export function useShotWords() {
  const list = useTemplateRef<HTMLElement>('shots')
  let refusedShot = -1

  /** Rejects with the reason. `others` are texts that belong to no shot, by the names on the screen. */
  async function check(shots: string[], others: Record<string, string> = {}) {
    const refused = await findRefused([...shots, ...Object.values(others)], 'Hotcopy.Shots')
    if (!refused) return
    const { place, reason } = refused
    const other = Object.keys(others)[place - shots.length]
    if (!other) refusedShot = place
    throw new ApiError(`${other ?? `第 ${place + 1} 个镜头`}：${reason}`)
  }

  /** Leads to the shot that was refused, once the page is free again. */
  function lead() {
    const card = list.value?.children[refusedShot]
    refusedShot = -1
    card?.scrollIntoView({ block: 'center' })
    card?.querySelector('textarea')?.focus({ preventScroll: true })
  }
  return { check, lead }
}
