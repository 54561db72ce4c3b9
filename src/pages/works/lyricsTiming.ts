import { ApiError } from '@/utils/http'
import { asRecord, asText, isRecord } from '@/utils/values'
import { askService } from './askService'

/** The service will not time this song. */
const refusals = [2413, 2013]

/** The times of a song's text: "later" while the service still works on them, nothing when there will be none. */
export async function askLyricsTiming(taskId: string | number): Promise<unknown> {
  try {
    const data = asRecord(await askService('App.Music.getLyricsTiming', { task_id: taskId, clip_id: '' }))
    const timing = isRecord(data.data) ? data.data : data
    const isRunning =
      (timing.is_task_id && timing.task_id) || /^(pending|processing)$/.test(asText(timing.status))
    return isRunning || !Object.keys(timing).length ? 'later' : timing.lyrics_timeline
  } catch (error) {
    return error instanceof ApiError && refusals.includes(error.ret ?? 0) ? undefined : 'later'
  }
}
