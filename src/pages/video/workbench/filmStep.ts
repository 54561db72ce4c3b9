import type { PaidStep } from '@/studio/workbench/usePaidSteps'
import { asText, rowsOf } from '@/utils/values'
import { filmState } from '@/works/film'
import { type Filmed, type FilmWork, retryStep, type Step } from './filmWork'
import { filmPrice, filmRates, filmSeconds, planPoints } from './options'
import { buildWorkDraft, faultOf, type Storyboard } from './storyboard'

export const lengthText = (shots: readonly { seconds?: unknown }[]) =>
  `${shots.length} 镜 · ${Math.round(filmSeconds(shots))} 秒`

/** What is being filmed, or was filmed last, as the service has it: this phone may have written another version. */
export const filmedOf = ({ shots, film_resolution }: FilmWork): Filmed => ({
  shots: rowsOf(shots),
  resolution: asText(film_resolution),
})

/** Has the storyboard made anew. */
export const replanOf = ({ task_id }: FilmWork): PaidStep => ({
  price: planPoints.value,
  request: { method: 'Generate.ReplanWorkDraft', body: { task_id: asText(task_id) } },
  failed: '重排失败',
  taken: '已提交，AI 正在重排分镜…',
})

/** The next step of a film of one's own, by how far it is; nothing while it is made, or has ended. */
export function filmStep(work: FilmWork, board: Storyboard): Step | undefined {
  const { task_id, points, film_status } = work
  const { shots, resolution } = board
  const price = filmPrice(shots, resolution, filmRates)
  const state = filmState(work)
  if (state === 'planning') return { label: 'AI 正在排分镜…', isIdle: true }
  if (state === 'check') return retryStep(work, filmedOf(work), filmRates)
  if (state !== 'waiting' && state !== 'failed') return undefined
  if (!shots.length) {
    const note = planPoints.value && `预计消耗 ${planPoints.value} 积分`
    return { label: '重新排分镜', note: note || undefined, paid: replanOf(work) }
  }
  const fault = faultOf(board)
  const hasFailed = film_status === 'failed'
  const refund = hasFailed && points ? `上次 ${Math.round(points)} 积分已退还 · ` : ''
  return {
    label: hasFailed ? '重新生成' : '立即生成',
    note: `${refund}预计消耗 ${price} 积分 · 共 ${lengthText(shots)}`,
    fault,
    paid: fault
      ? undefined
      : {
          price,
          request: { method: 'Generate.SubmitWorkDraft', body: { task_id: asText(task_id) } },
          of: buildWorkDraft(asText(task_id), board),
        },
  }
}
