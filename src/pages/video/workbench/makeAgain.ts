import { askRecord } from '@/service/askService'
import { showFailure } from '@/service/showFailure'
import { withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { asText, type Fields, rowsOf } from '@/utils/values'
import { makeFilmAgain } from '@/works/makeFilmAgain'
import type { FilmWork } from './filmWork'

/**
 * Begins a new film with what this one was made from. Its task may not tell that; the list of works does. Of a work that is
 * gone, the first shot says most.
 */
export async function makeAgain(work: FilmWork, changes: Fields = {}) {
  const { task_id, title, model_code: project } = work
  try {
    if (!work.request_params) {
      const query = { page: 1, per_page: 9999, type: 'video', project }
      const { list } = await withLoading('加载中...', () => askRecord('Video.History', query))
      const listed = rowsOf(list).find((row) => asText(row.task_id) === asText(task_id))
      const name = title || asText(listed?.title) || asText(rowsOf(work.shots)[0]?.prompt)
      changes = { request_params: listed?.request_params, title: name, ...changes }
    }
    makeFilmAgain({ ...work, ...changes })
  } catch (error) {
    if (!wasCancelled(error)) showFailure(error, '加载失败，请重试')
  }
}
