import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { asText } from '@/utils/values'

/** The service will not time this song. */
const refusals = [2413, 2013]

/** The times of a song's text: "later" while the service still works on them, nothing when there will be none. */
export async function askLyricsTiming(taskId: string | number): Promise<unknown> {
  try {
    const timing = await askRecord('App.Music.getLyricsTiming', { task_id: taskId, clip_id: '' })
    const isRunning =
      (timing.is_task_id && timing.task_id) || /^(pending|processing)$/.test(asText(timing.status))
    return isRunning || !Object.keys(timing).length ? 'later' : timing.lyrics_timeline
  } catch (error) {
    return error instanceof ApiError && refusals.includes(error.ret ?? 0) ? undefined : 'later'
  }
}
