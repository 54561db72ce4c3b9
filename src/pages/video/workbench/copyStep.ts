import { asText } from '@/utils/values'
import { filmState } from '@/works/film'
import { type AnalysisShot, buildHotcopyFilmRequest, type CopyBoard } from './analysis'
import { type Filmed, type FilmWork, retryStep, type Step } from './filmWork'
import { copyRates, filmPrice, filmSeconds, formatFilmDuration } from './options'

/** Only the phone that has ordered a copied film knows how. What it has cost tells when another one has done so since. */
export function filmedOf({ shots, filmed }: CopyBoard, { results, points }: FilmWork): Filmed {
  const { resolution = '' } = filmed ?? {}
  const isLost = (shot: AnalysisShot) =>
    results.some(({ shot_no, status }) => shot_no === shot.shot_no && status === 'failed')
  // Failed shots have given their points back.
  const paid = [shots, shots.filter((shot) => !isLost(shot))]
  const isOwn = !points || paid.some((made) => filmPrice(made, resolution, copyRates) === points)
  return { shots, resolution: isOwn ? resolution : undefined }
}

/** The next step of a copied film, by how far it is; nothing while it goes on, or has ended. */
export function copyStep(work: FilmWork, board: CopyBoard): Step | undefined {
  const { shots, resolution, prompt } = board
  const price = filmPrice(shots, resolution, copyRates)
  const state = filmState(work)
  if (state === 'check') return retryStep(work, filmedOf(board, work), copyRates)
  if ((state !== 'waiting' && state !== 'failed') || !shots.length) return undefined
  // A shot may go without words of its own.
  const fault = prompt.trim() ? '' : '请填写生成提示词'
  const body = buildHotcopyFilmRequest(asText(work.task_id), board)
  return {
    label: state === 'failed' ? '重新生成' : '立即生成',
    note: `本次消耗 ${resolution} × ${formatFilmDuration(filmSeconds(shots))}，共 ${price} 积分`,
    fault,
    paid: fault ? undefined : { price, request: { method: 'Generate.CreateHotcopyShotFilm', body } },
  }
}
