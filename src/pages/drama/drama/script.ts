import { onUnmounted, reactive, watch } from 'vue'
import { askRecord } from '@/service/askService'
import { apiClient, ApiError, hasLoginEnded, mayHaveRun, saysNo } from '@/service/http'
import { jobState } from '@/service/jobState'
import { ownNote } from '@/service/session/ownNote'
import { failureText, showFailure } from '@/service/showFailure'
import { events } from '@/shell/events'
import { onPageShow } from '@/shell/pages/hooks'
import { running } from '@/shell/running'
import { uiKit } from '@/utils/uiKit'
import { usePolling } from '@/utils/usePolling'
import { asNumber, asText, type Fields } from '@/utils/values'
import { type Drama, readScript, type Script } from './drama'

const writing = [
  '正在构思故事脉络与人物关系...',
  '正在编写分集大纲...',
  '正在设计角色对话与冲突...',
  '正在拆分分镜脚本...',
  '正在润色台词与情绪细节...',
  '正在完善剧情钩子与悬念...',
]
const reading = [
  '正在识别角色信息...',
  '正在提取场景与道具...',
  '正在解析分集剧本...',
  '正在拆分分镜脚本...',
  '正在整理对白与情绪...',
]
/** Milliseconds that a script may take. */
const limit = 1_860_000

export function waitingTime({ mode, episodes }: Drama): string {
  const while_ = '可以先去忙别的，回来自动继续'
  if (mode === 'import') return `预计 30~120 秒，${while_}`
  const time = episodes <= 3 ? '30 秒~2 分钟' : episodes <= 6 ? '2~3 分钟' : '3~5 分钟'
  return `预计 ${time}，${while_}`
}

const post = (method: string, body: Fields, timeout = 60_000) =>
  askRecord(method, body, { verb: 'post', timeout })

/** The text is refused as content, by the app's own check or by the service. */
const isRefused = (error: unknown) => error instanceof ApiError && error.__moderationBlocked === true

/** A pasted text that is being read. Whoever left meanwhile and comes back goes on waiting for the same answer. */
let parsing: { text: string; answer: Promise<Script | null>; reader?: object } | undefined

/**
 * Turns an idea, or a pasted text, into a script. The service writes it, whether anybody watches or not. `take` puts it
 * in the place of the old one.
 */
export function useScript(drama: Drama, take: (script: Script) => Promise<void>) {
  /** `failure` tells why there is no script, until the user begins again, changes the idea or has one. */
  const job = reactive({ isRunning: false, text: '', failure: '' })
  watch(
    () => [drama.idea, drama.script],
    () => (job.failure = ''),
  )
  let since = 0
  const turn = (texts: string[]) => texts[Math.floor((Date.now() - since) / 3000) % texts.length]!

  function begin(text: string) {
    since = Date.now()
    Object.assign(job, { isRunning: true, text, failure: '' })
  }
  function end() {
    Object.assign(job, { isRunning: false, text: '', failure: '' })
  }
  function tell(failure: string) {
    job.failure = failure
    uiKit.toast(failure)
  }
  /** It waits for the user's phone number: another page asks for that. */
  let isHeld = false
  onPageShow(() => {
    if (!isHeld || apiClient.needBindPhone()) return void (isHeld = false)
    isHeld = false
    uiKit.toast('绑定成功，继续生成剧本')
    start()
  })
  /** `error` may be the reason itself. */
  function fail(error: unknown, otherwise = '') {
    end()
    const { needBindPhone, message } = error instanceof ApiError ? error : {}
    isHeld = (needBindPhone || message === 'NEED_BIND_PHONE') && apiClient.needBindPhone()
    if (typeof error === 'string') return tell(error || otherwise)
    if (hasLoginEnded(error)) uiKit.toast('登录已过期，请重新登录')
    job.failure = failureText(error, otherwise)
    showFailure(error, otherwise)
  }

  async function ask() {
    const status = await askRecord('AiDrama.queryScriptStatus', { task_id: drama.taskId })
    const reason = asText(status.error_msg)
    const state = jobState(status.status)
    if (state === 'done' || status.status === 'script_generated') {
      job.text = '剧本已生成，正在整理角色和分镜...'
      return fetchScript()
    }
    if (state === 'failed') return fail(reason, '剧本生成失败，请重试')
    if (status.status === 'not_found') {
      // The next try must not name it again.
      drama.taskId = 0
      return fail('任务不存在，请重新提交')
    }
    if (status.stuck) return fail(asText(status.msg), '生成超时，请点击重新生成')
    if (Date.now() - since > limit) return fail('剧本生成超时，请稍后重试')
    const elapsed = Math.min(3599, asNumber(status.elapsed))
    const waited = elapsed > 0 ? `（已等待 ${elapsed} 秒）` : ''
    job.text = (status.current_step === 'script_running' ? turn(writing) : '正在排队，马上开始生成') + waited
  }
  async function fetchScript() {
    const { script } = await askRecord('AiDrama.getGeneratedScript', { task_id: drama.taskId })
    const read = readScript(script)
    if (!read) return fail('', '剧本生成失败：内容为空')
    await take(read)
    end()
    uiKit.toast('剧本已生成')
  }
  const polling = usePolling(
    async () => {
      try {
        await ask()
      } catch (error) {
        // A dead network does not end the job.
        if (saysNo(error) || hasLoginEnded(error)) fail(error, '获取剧本内容失败')
      }
      if (!job.isRunning) polling.stop()
    },
    3000,
    () => job.isRunning && drama.taskId > 0 && !isReading,
  )

  async function generate() {
    const { idea, genre, episodes, durationPerEp: duration_per_episode, ratio, resolution, fps } = drama
    if (!idea.trim()) return uiKit.toast('请输入创意构思')
    begin('正在准备...')
    try {
      if (!drama.taskId) {
        job.text = '正在创建任务...'
        const order = { genre, episodes, duration_per_episode, ratio, resolution, fps, idea }
        const { task_id } = await post('AiDrama.create', order).catch((error: unknown) => {
          const reason = failureText(error, '服务器繁忙，请重试')
          if (isRefused(error) || !reason) throw error
          throw new ApiError(`创建任务失败: ${reason}`, {
            ...(error as object),
          })
        })
        if (!asNumber(task_id)) throw new ApiError('创建任务失败: 未知错误')
        drama.taskId = asNumber(task_id)
      }
      job.text = '正在构思角色与剧情框架...'
      const tell = (step: string, data: Fields) =>
        post('AiDrama.updateInfo', { task_id: drama.taskId, step, data: JSON.stringify(data) })
      await tell('direction', { direction: idea, genre }).catch((error: unknown) => {
        if (isRefused(error)) throw error
      })
      await tell('scale', { total_episodes: episodes, duration_per_episode }).catch(() => undefined)
      job.text = '正在提交生成任务...'
      await post('AiDrama.generateScript', { task_id: drama.taskId }).catch((error: unknown) => {
        // It may have begun all the same: its status tells.
        if (!mayHaveRun(error)) throw error
      })
      events.emit('works:added')
      polling.restart()
    } catch (error) {
      fail(error, '剧本生成失败')
    }
    return undefined
  }

  let isReading = false
  /** How long the text is that is being read. When the phone ends the app meanwhile, the next run has it read again. */
  const note = ownNote<{ length: number }>('DRAMA_PARSING', { isOfPage: true })
  async function parse() {
    const { idea: script_text, genre, episodes, durationPerEp: duration_per_episode } = drama
    const order = { script_text, episodes, duration_per_episode, genre }
    return readScript((await post('AiDrama.parseScript', order, 300_000)).script)
  }
  const isParsing = () => drama.mode === 'import' && !drama.script && note.read().length === drama.idea.length
  async function read() {
    if (!drama.idea.trim()) return uiKit.toast('请粘贴完整剧本内容')
    begin(reading[0]!)
    isReading = true
    const turning = setInterval(() => (job.text = turn(reading)), 3000)
    const mine = parsing?.text === drama.idea ? parsing : (parsing = { text: drama.idea, answer: parse() })
    mine.reader = job
    note.write({ length: drama.idea.length })
    try {
      const script = await mine.answer
      if (mine.reader !== job) return undefined
      if (!script) throw new ApiError('剧本解析失败')
      // Also when the page was left: the next visit finds it.
      await take(script)
      end()
      uiKit.toast('剧本解析完成')
    } catch (error) {
      if (mine.reader === job) fail(error, `剧本解析失败，请${mayHaveRun(error) ? '重试' : '检查内容格式'}`)
    } finally {
      if (parsing === mine) parsing = undefined
      if (!running.isCutOff()) note.remove()
      clearInterval(turning)
      isReading = false
    }
    return undefined
  }

  /** Goes on with a job of an earlier visit. */
  function follow(text = '剧本仍在生成中，请稍候...') {
    begin(text)
    polling.restart()
  }
  onUnmounted(end)

  function start() {
    if (!job.isRunning) void (drama.mode === 'import' ? read() : generate())
  }
  return { job, start, follow, tell, isParsing }
}
