import { ref } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { ApiError, mayHaveRun } from '@/service/http'
import { jobState } from '@/service/jobState'
import { showFailure } from '@/service/showFailure'
import { createTask } from '@/service/tasks'
import { storage } from '@/shell/storage'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord } from '@/utils/values'
import { openWorks } from '@/works/openWorks'
import { joinedWords } from '@/works/readWork'
import { inTurn } from './charges'
import type { DramaDesk } from './desk'
import type { Drama } from './drama'
import type { DramaRecord } from './record'
import { hasAllClips } from './steps'
import { untilAnswered } from './untilAnswered'

export const filmNotice = '这部短剧已提交合成，请到作品中查看'

/** Whether a film is made of the drama, or there already. One that has failed can be submitted again. */
export async function hasFilm(task_id: number): Promise<boolean> {
  // A drama without a film is what its user goes on with, unless there is a newer one.
  const latest = asRecord(await askService('AiDrama.GetLatestTask'))
  if (asNumber(latest.task_id) === task_id) return false
  const { status } = await askRecord('AiDrama.QueryComposite', { task_id })
  return joinedWords.includes(status) && jobState(status) !== 'failed'
}

const requestOf = ({ taskId: task_id, shots, subtitle }: Drama) => ({
  task_id,
  video_urls: JSON.stringify(shots.map(({ videoUrl }) => videoUrl).filter(Boolean)),
  shots: JSON.stringify(
    shots.map(({ scene, description, dialogue, duration, camera }) => {
      return { scene, description, dialogue, duration, camera }
    }),
  ),
  subtitle: JSON.stringify(subtitle),
})

/** Has the clips of a drama made into its film, which ends the draft. */
export function useFilm({ drama, close }: DramaRecord, desk: DramaDesk) {
  const isComposing = ref(false)

  /** Looks for a film whose answer got lost. Throws when it can't be found. */
  async function lookFor(error: unknown): Promise<undefined> {
    if (!mayHaveRun(error)) throw error
    const isThere = await untilAnswered(() => hasFilm(drama.taskId), desk.hasLeft)
    if (isThere === undefined) throw error
    if (!isThere) throw new ApiError('网络中断，成片没有提交，请重试')
  }
  /** Answers false while a clip is missing, also one that is just being ordered here or on another phone. */
  async function submit(): Promise<boolean> {
    if (!(await desk.mayOrder(drama.script, 3))) return false
    const request = { method: 'AiDrama.ComposeVideo', body: requestOf(drama) }
    const task = await createTask(request).catch(lookFor)
    if (task) storage.set('drama_composite_task', task.answer.composite_task_id)
    return true
  }
  async function compose() {
    if (isComposing.value) return
    if (!hasAllClips(drama)) return uiKit.toast('请先生成全部分镜')
    isComposing.value = true
    try {
      if (!(await inTurn(submit))) return void (isComposing.value = false)
    } catch (error) {
      isComposing.value = false
      return showFailure(error, '提交失败，请重试')
    }
    uiKit.toast(desk.hasLeft() ? '合成任务已提交，可到作品中查看' : '合成任务已提交，正在跳转作品页...')
    storage.remove('drama_active_task')
    close()
    setTimeout(() => !desk.hasLeft() && openWorks({ nav: 'drama', refresh: true }), 800)
    return undefined
  }

  return { isComposing, compose }
}
