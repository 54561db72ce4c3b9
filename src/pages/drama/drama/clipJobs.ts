import { ref } from 'vue'
import { askRecord } from '@/service/askService'
import { saysNo } from '@/service/http'
import { jobState } from '@/service/jobState'
import { events } from '@/shell/events'
import { useFollowedParts } from '@/studio/workbench/useFollowedParts'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'
import { bailianVideoTaskStatus } from './bailian'
import type { DramaDesk } from './desk'
import type { Drama } from './drama'
import { idle, isUnstored, replacedBy, type Shot, storeAttempts, wasRefused } from './parts'
import { missingClips } from './prices'
import { tailFrameUrl } from './shotPrompt'

/** Milliseconds until a clip can be ordered anew, and until nobody waits for it any more. */
const [limit, longest] = [600_000, 3_600_000]

/** Follows the clips that are being made, singly and in batches, until they are there or have failed. */
export function useClipJobs(drama: Drama, desk: DramaDesk) {
  const now = ref(Date.now())
  const find = (number: number) => drama.shots.find(({ _originalIdx }) => _originalIdx === number)
  /** The record may have been read anew since. */
  const change = (shot: Shot, changes: Partial<Shot>) =>
    Object.assign(find(shot._originalIdx) ?? shot, changes)
  const placeOf = (shot: Shot) =>
    drama.shots.findIndex(({ _originalIdx }) => _originalIdx === shot._originalIdx) + 1

  function progressOf({ generating, _submitTime }: Shot): string {
    if (!generating) return '提交中...'
    return _submitTime
      ? `渲染中 ${Math.max(0, Math.floor((now.value - _submitTime) / 1000))}s`
      : '等待后台提交...'
  }

  function fail(shot: Shot, error: string) {
    Object.assign(shot, idle, { error })
    // The service gives back what a failed job has cost.
    events.emit('points:changed')
    void desk.save()
  }
  function keep(shot: Shot, url: string, tail = '') {
    const _tailFrameUrl = tail || tailFrameUrl(url, shot.duration)
    Object.assign(shot, idle, replacedBy(url, shot), { videoUrl: url, _tailFrameUrl, error: '' })
    void desk.save()
  }

  async function stateOf(taskId: string) {
    const question = { task_id: taskId, platform: 'vidu' }
    try {
      const answer = await askRecord('AiDrama.queryVideoTask', question, { verb: 'post' })
      return { state: jobState(answer.status), url: asText(answer.video_url), message: asText(answer.error) }
    } catch (error) {
      if (!saysNo(error)) throw error
      return bailianVideoTaskStatus(taskId)
    }
  }

  async function askOne(number: number) {
    const taskId = find(number)?.taskId
    if (!taskId) return
    const { state, url, message } = await stateOf(taskId)
    const stored = state === 'done' && url ? await store(number, url) : ''
    // The record may have been read anew since.
    const shot = find(number)
    if (shot?.taskId !== taskId) return
    if (stored) {
      keep(shot, stored)
      uiKit.toast(`分镜#${placeOf(shot)} 完成`)
    } else if (state === 'done') {
      if (!url) return fail(shot, '任务已完成但视频已过期，请重新生成')
      if (++shot._transferFails < storeAttempts) return
      Object.assign(shot, { generating: false, error: '视频转存多次失败，请重试' })
      void desk.save()
    } else if (state === 'failed') {
      fail(shot, `任务失败: ${message || '请重新生成'}`)
      if (wasRefused({ error: message }))
        uiKit.toast(`分镜#${placeOf(shot)} 内容未通过安全审核，请修改描述后重试`)
    } else endLate(shot)
  }
  /** Takes a clip over from the platform, whose own address soon ends. */
  async function store(shot_index: number, video_url: string): Promise<string> {
    const body = { task_id: drama.taskId, video_url, shot_index }
    const options = { verb: 'post', timeout: 60_000 } as const
    const answer = await askRecord('AiDrama.UploadShotVideo', body, options).catch((): Fields => ({}))
    return asText(answer.oss_url)
  }
  function storeAgain(shots: Shot[]) {
    for (const shot of shots) Object.assign(shot, { generating: true, _transferFails: 0, error: '' })
    void desk.save()
  }
  /** Only an answer tells that a clip is not done. It can be ordered anew then, and still comes if it is done later. */
  function endLate(shot: Shot) {
    if (!shot.generating || !shot._submitTime || Date.now() - shot._submitTime < limit) return
    Object.assign(shot, { generating: false, error: '生成超时（10分钟），请重新生成' })
    void desk.save()
    uiKit.toast(`分镜#${placeOf(shot)} 超时，请重新生成`)
  }
  const isLate = (shot: Shot) =>
    !shot.generating && shot.taskId !== '' && !isUnstored(shot) && Date.now() - shot._submitTime < longest

  const isAwaited = (shot: Shot) => shot.generating || isLate(shot)
  /** Shots of a batch, which the service makes in its own time. An older version of the script may have had its own. */
  const queued = (task_id?: number) =>
    drama.shots.filter(
      (shot) =>
        isAwaited(shot) && !shot._localPoll && (!task_id || (shot._queue || drama.taskId) === task_id),
    )
  async function askQueue(task_id: number) {
    // What is ordered meanwhile is not in the answer, also where a late clip is ordered anew.
    const jobOf = ({ _originalIdx, taskId }: Shot) => `${_originalIdx}/${taskId}`
    const asked = queued(task_id).map(jobOf)
    const progress = await askRecord('AiDrama.getShotsProgress', { task_id })
    const results = new Map(rowsOf(progress.shot_results).map((row) => [asNumber(row.index, -1), row]))
    const hasEnded = jobState(progress.status) !== 'running' || asNumber(progress.total, -1) === 0
    for (const shot of queued(task_id)) {
      if (!asked.includes(jobOf(shot))) continue
      const result = results.get(shot._originalIdx) ?? {}
      const [state, url] = [jobState(result.status), asText(result.videoUrl)]
      // Another script had a clip made under this number since: this one is asked for by its own.
      if (shot.taskId && shot.taskId !== asText(result.taskId)) shot._localPoll = true
      else if (state === 'done' && url) keep(shot, url, asText(result.tailFrameUrl))
      // What the service doesn't know any more can be ordered again. A job that it names may still run.
      else if (state === 'failed' || (hasEnded && !(result.taskId && state === 'running')))
        fail(shot, asText(result.error) || '生成失败')
      else if (result.taskId && !shot._submitTime)
        Object.assign(shot, { _submitTime: Date.now(), taskId: asText(result.taskId) })
      else endLate(shot)
    }
    if (!hasEnded || drama.shots.some(({ generating }) => generating)) return
    const [completed, failed] = [asNumber(progress.completed), asNumber(progress.failed)]
    if (failed) uiKit.toast(`生成完成：${completed}个成功，${failed}个失败`)
    else uiKit.toast(missingClips(drama).length ? '试看片段已生成' : '全部生成完成！')
  }

  useFollowedParts(
    () => {
      if (!desk.isRead()) return []
      const singles = drama.shots.filter((shot) => isAwaited(shot) && shot._localPoll && shot.taskId)
      const queues = new Set(queued().map(({ _queue }) => _queue || drama.taskId))
      return [
        ...singles.map((shot) => () => askOne(shot._originalIdx)),
        ...[...queues].map((task_id) => () => askQueue(task_id)),
      ]
    },
    async (ask) => {
      now.value = Date.now()
      await ask()
    },
    3000,
  )

  return { find, change, placeOf, progressOf, storeAgain }
}
