import { ref } from 'vue'
import { askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { createTask, mayHaveRun } from '@/service/tasks'
import { storage } from '@/shell/storage'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord } from '@/utils/values'
import { openWorks } from '@/works/openWorks'
import { untilAnswered } from './charges'
import type { DramaRecord } from './record'
import { hasAllClips } from './steps'

/** Has the clips of a drama made into its film, which ends the draft. */
export function useFilm({ drama, saveNow, close }: DramaRecord, hasLeft: () => boolean) {
  const isComposing = ref(false)

  /** Looks for a film whose answer got lost: an accepted one ends its draft. Throws when it can't be found. */
  async function lookFor(error: unknown): Promise<undefined> {
    if (!mayHaveRun(error)) throw error
    const latest = await untilAnswered(() => askService('AiDrama.getLatestTask'), hasLeft)
    if (!latest) throw error
    if (asNumber(asRecord(latest).task_id) === drama.taskId)
      throw new ApiError('网络中断，成片没有提交，请重试')
  }
  async function compose() {
    if (isComposing.value) return
    if (!hasAllClips(drama)) return uiKit.toast('请先生成全部分镜')
    isComposing.value = true
    const { taskId: task_id, shots, subtitle } = drama
    const body = {
      task_id,
      video_urls: JSON.stringify(shots.map(({ videoUrl }) => videoUrl).filter(Boolean)),
      shots: JSON.stringify(
        shots.map(({ scene, description, dialogue, duration, camera }) => {
          return { scene, description, dialogue, duration, camera }
        }),
      ),
      subtitle: JSON.stringify(subtitle),
    }
    try {
      await saveNow().catch(() => undefined)
      const request = { method: 'AiDrama.composeVideo', body, silent: true }
      const task = await createTask(request).catch(lookFor)
      if (task) storage.set('drama_composite_task', task.answer.composite_task_id)
    } catch (error) {
      isComposing.value = false
      return showFailure(error, '提交失败，请重试')
    }
    uiKit.toast('合成任务已提交，正在跳转作品页...')
    storage.remove('drama_active_task')
    close()
    setTimeout(() => !hasLeft() && openWorks({ nav: 'drama', refresh: true }), 800)
    return undefined
  }

  return { isComposing, compose }
}
