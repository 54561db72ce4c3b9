/*
 * Turns orders for songs and lyrics into jobs and reports on them later. Both makers hand startJob
 * a cost and a running time, settle the outcome at once and give back the task id. A query finds
 * the job again and passes its record through song and then inDialect, so one state can reach the
 * caller in several shapes. The history uses song alone and keeps to a single shape. The shape
 * hangs on the id of the job, so it stays the same however often one task is polled.
 */
import { isMarked } from '../content'
import { prices } from '../points/prices'
import { sample } from '../samples'
import { asText, pageOf, refuse, type PublicMethods, type ServiceMethods } from '../service'
import { findJob, jobsOf, remove } from '../works/works'
import { jobRecord, startJob, type Job } from './jobs'

type Fields = Record<string, unknown>

/** A song is done before its sound has arrived. */
function song(job: Job, now: number): Fields {
  const record = jobRecord(job, now) as Fields
  // With readyAt at 10000, a query at 12999 gets success with an empty audio_url, and one at 13000
  // gets the address.
  const isEarly = record.status === 'success' && now < job.readyAt + 3000
  return isEarly ? { ...record, audio_url: '' } : record
}

/** The makers of songs tell the state of a task in ways of their own: running, done and failed. */
const dialects: [running: Fields, done: Fields, failed: Fields][] = [
  [{ status: 2 }, { status: 3 }, { status: 4 }],
  [{ status: '1' }, { status: '3' }, { status: '4' }],
  [{ state: 'running' }, { state: 'succeeded' }, { state: 'failed' }],
  [{ status: 'processing' }, { status: 'completed' }, { state: 'failed' }],
]

/** Each task answers in one of these ways, and every second one a level deeper. */
function inDialect({ id }: Job, { status, ...record }: Fields) {
  // Two neighbouring ids share a dialect: 6 and 7 both halve to 3, and 8 and 9 start again at 0.
  // Whether the id is odd then decides the nesting, so each dialect occurs both flat and under
  // data.
  const [running, done, failed] = dialects[Math.floor(id / 2) % dialects.length]!
  // Any status but success and failed counts as running. The old status was taken out of the
  // record above, since some dialects speak of state and would otherwise carry both.
  const state = status === 'success' ? done : status === 'failed' ? failed : running
  const answer = { ...record, ...state }
  return id % 2 ? { ret: 200, data: answer } : answer
}

const words = `[Verse 1]
傍晚的风 翻过旧城墙
你把耳机 分给我一半
[Chorus]
慢一点走 路还很长
等一盏灯 替我们把夜点亮
[Verse 2]
末班车来 又开往远方
我们说好 明天还要唱
[Chorus]
慢一点走 路还很长
等一盏灯 替我们把夜点亮`

/** Where the makers put the words that they have written. */
const places: ((text: string) => Fields)[] = [
  (lyrics) => ({ lyrics }),
  (text) => ({ data: { ret_a: { text }, ret_b: { text: '第二个版本' } } }),
  (text) => ({ data: { ret_a: { text: '' }, ret_b: { text } } }),
  (prompt) => ({ prompt }),
]

/** What the maker of the songs offers. */
export const publicMusicMethods: PublicMethods = {
  'Music.getProviderConfig': () => ({
    provider: 'chirp',
    models: [
      { value: 'chirp-v3-5', label: 'V3.5 经典' },
      { value: 'chirp-v4', label: 'V4 细腻' },
      { value: 'chirp-fenix', label: 'V4.5 推荐' },
      { value: 'chirp-auk', label: 'Auk' },
    ],
    default_model: 'chirp-fenix',
    mode_labels: { inspiration: '灵感模式' },
    supports: { gender: 1, lyrics: 1, custom_mode: 1 },
  }),
}

export const musicMethods: ServiceMethods = {
  'Music.create': ({ account, body }) => {
    const prompt = asText(body.prompt)
    if (!prompt) return refuse(400, '请输入歌曲描述')
    if (isMarked(prompt)) return refuse(2002, '该内容不符合平台规则，请修改后重试')
    // Only 1 makes a song without words; a missing or unreadable value counts as sung. An
    // instrumental job gets no lyrics key at all, which the timing method relies on.
    const isSung = Number(body.make_instrumental) !== 1
    // The fixed keys follow the spread body, so a caller can't replace the type or the codes.
    const { taskId } = startJob(account, {
      cost: prices.suno_music!.action!.generate!,
      seconds: 30,
      failure: prompt.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
      record: {
        ...body,
        type: 'music',
        title: asText(body.title) || prompt.split('\n', 1)[0]!.slice(0, 12),
        project_code: 'music',
        model_code: 'music',
      },
      result: {
        audio_url: sample(account.jobs.length % 2 ? 'song-evening.mp3' : 'song-morning.mp3'),
        image_url: sample('song.webp'),
        ...(isSung && { lyrics: Number(body.custom_mode) === 1 ? prompt : words }),
      },
    })
    return { task_id: taskId }
  },

  'Music.generateLyrics': ({ account, body }) => {
    const prompt = asText(body.prompt)
    const { id, taskId } = startJob(account, {
      cost: 0,
      seconds: 12,
      failure: prompt.includes('生成失败') ? '歌词生成失败' : undefined,
      record: { project_code: 'lyrics' },
      result: {},
    })
    // The place of the text depends on the id, which is known only after the start. This line
    // counts on the new job being first in the list. Id 5 puts the words in ret_a, id 6 in ret_b
    // beside an empty ret_a.
    account.jobs[0]!.result = places[id % places.length]!(words)
    return { task_id: taskId }
  },

  'Music.query': (call) => {
    const job = findJob(call)
    return inDialect(job, song(job, call.now))
  },
  'Music.getHistory': (call) => ({
    ret: 200,
    data: pageOf(
      jobsOf(call, 'music').map((job) => song(job, call.now)),
      call.body,
    ),
  }),
  'Music.getLyricsTiming': (call) => {
    const { lyrics } = findJob(call).result
    if (!lyrics) return { ret: 2413, msg: '该歌曲暂不支持歌词对齐' }
    // Section marks take a place in the timeline too: in the built-in words the first [Chorus] has
    // index 3 and starts at 7.5.
    const lines = asText(lyrics).split('\n')
    return { lyrics_timeline: lines.map((text, index) => ({ start: index * 2.5, text })) }
  },
  'Music.delete': remove,
}
