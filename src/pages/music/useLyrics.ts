import { computed, shallowRef } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { askRecord, askService } from '@/service/askService'
import { hasLoginEnded } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { passesModeration } from '@/studio/checks'
import { uiKit } from '@/utils/uiKit'
import { usePolling } from '@/utils/usePolling'
import { asRecord, asText, type Fields } from '@/utils/values'
import { readAnswer } from '@/works/answers'
import { readTask } from '@/works/records'
import type { SongForm } from './song'

/** The lyrics in the record of a finished task, without the marks of their parts, such as "[Chorus]". */
export function lyricsIn({ lyrics, data, prompt }: Fields): string {
  const { ret_a, ret_b } = asRecord(data)
  const places = [lyrics, asRecord(ret_a).text, asRecord(ret_b).text, prompt]
  const text = places.map(asText).find(Boolean) ?? ''
  return text.replace(/\[.*?\]/g, '').trim()
}

const mostQuestions = 6

interface Run {
  task: string
  /** The first one only starts the clock: no lyrics are written at once. */
  rounds: number
}

/** Has lyrics written from the description in the box, and puts them there in its place. */
export function useLyrics(form: SongForm) {
  const { withLogin } = useLoginGate()
  /** The one that the page waits for. Whatever comes of an older one changes nothing. */
  const run = shallowRef<Run>()
  const { restart, stop } = usePolling(look, 10_000, () => Boolean(run.value?.task))

  function end(words = '') {
    run.value = undefined
    stop()
    if (words) uiKit.toast(words)
  }

  async function write() {
    const { prompt } = form
    if (run.value) return
    if (!prompt.trim()) return uiKit.toast('请输入歌曲描述')
    const started: Run = { task: '', rounds: 0 }
    const isCurrent = () => run.value === started
    run.value = started
    try {
      const isDecent = await passesModeration({ prompt }, 'Music.generateLyrics')()
      if (!isCurrent()) return
      if (!isDecent) return end()
      const { task_id } = await askRecord('Music.generateLyrics', { prompt }, { timeout: 60_000 })
      if (!isCurrent()) return
      started.task = asText(task_id)
      if (started.task) restart()
      else end('歌词生成失败')
    } catch (error) {
      if (!isCurrent()) return
      end()
      showFailure(error, '歌词生成失败')
    }
  }

  async function look() {
    const asked = run.value
    if (!asked?.task || asked.rounds++ === 0) return
    if (asked.rounds > mostQuestions + 1) return end('歌词生成超时')
    try {
      const data = await askService('Music.query', { task_id: asked.task })
      if (run.value !== asked) return
      const { answer, status } = readAnswer(readTask({ project_code: 'music' }), data)
      if (status === 'success') take(lyricsIn(answer))
      else if (status === 'failed') end('歌词生成失败')
    } catch (error) {
      // A lost answer is no lost song text: the next round asks again.
      const isOver = hasLoginEnded(error)
      if (run.value !== asked || !isOver) return
      end()
      showFailure(error, '')
    }
  }

  function take(lyrics: string) {
    if (!lyrics) return end('歌词内容为空')
    const mode = form.offer.hasOwnLyrics ? 'custom' : form.mode
    Object.assign(form, { mode, promptReady: true, prompt: lyrics })
    end()
  }

  return {
    isRunning: computed(() => run.value !== undefined),
    start: () => withLogin(write),
    cancel: () => end('已取消生成'),
  }
}
