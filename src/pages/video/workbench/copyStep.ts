import { asText } from '@/utils/values'
import { filmState } from '@/works/film'
import { buildHotcopyFilmRequest, type CopyBoard } from './analysis'
import { type FilmWork, retryStep, type Step } from './filmWork'
import { copyRates, filmPrice, filmSeconds, formatFilmDuration } from './options'

/** The next step of a copied film, by how far it is. */
export function copyStep(work: FilmWork, board: CopyBoard): Step | undefined {
  const { shots, resolution, prompt } = board
  const price = filmPrice(shots, resolution, copyRates)
  const state = filmState(work)
  if (['shooting', 'joining', 'analysing'].includes(state)) return undefined
  if (state === 'check') return retryStep(work, shots, resolution, copyRates)
  const fault = !shots.length ? '没有可生成的分镜' : prompt.trim() ? '' : '请填写生成提示词'
  return {
    label: state === 'failed' ? '重新生成' : '立即生成',
    note: `本次消耗 ${resolution} × ${formatFilmDuration(filmSeconds(shots))}，共 ${price} 积分`,
    fault: state === 'blocked' ? '内容审核不通过' : fault,
    paid: {
      price,
      request: {
        method: 'Generate.CreateHotcopyShotFilm',
        body: buildHotcopyFilmRequest(asText(work.task_id), board),
      },
    },
  }
}
