import { ref } from 'vue'
import { askService } from '@/service/askService'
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
export function useFilm({ drama, saveNow, end }: DramaRecord, hasLeft: () => boolean) {
  const isComposing = ref(false)

  /** An accepted film ends its draft: that tells when the answer got lost. */
  async function isUnfinished() {
    const latest = await untilAnswered(() => askService('AiDrama.getLatestTask'), hasLeft)
    return asNumber(asRecord(latest).task_id) === drama.taskId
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
      const { answer } = await createTask({ method: 'AiDrama.composeVideo', body, silent: true })
      storage.set('drama_composite_task', answer.composite_task_id)
    } catch (error) {
      if (!mayHaveRun(error) || (await isUnfinished())) {
        isComposing.value = false
        return showFailure(error, '提交失败，请重试')
      }
    }
    uiKit.toast('合成任务已提交，正在跳转作品页...')
    storage.remove('drama_active_task')
    void end()
    setTimeout(() => !hasLeft() && openWorks({ nav: 'drama', refresh: true }), 800)
    return undefined
  }

  return { isComposing, compose }
}
