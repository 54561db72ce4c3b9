/*
 * Plays whole orders of clips, pictures and scripts against a fake service and checks what is
 * charged, what is sent and what state the drama is left in. `open` mounts a real page on which
 * history, record, desk, script, pictures and clips work on one drama. `serve` hands each request
 * to the entry of `answers` for its method at that moment, so a test can change the service
 * between two steps, even from within an answer. `saved` is the service's copy of the drama, and
 * changing it plays another phone. Questions about running jobs go out when a test calls `look`,
 * which makes the order of events exact.
 */
import { createApp, defineComponent } from 'vue'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { http, modal, refuse, sentMethods, sentRequests, serve, success } from '@/service/http/testing'
import { ownNote } from '@/service/session/ownNote'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import { pause } from '@/utils/pause'
import { asRecord, asText, type Fields } from '@/utils/values'
import { useClips } from './clips'
import { useDesk } from './desk'
import { dramaOf, takeScript } from './drama'
import { hasFilm } from './film'
import { paidParts, useHistory } from './history'
import { usePictures } from './pictures'
import { useRecord } from './record'
import { useScript } from './script'

/** Asks once about all that is being made. */
async function look() {
  // One after another, so the effects of one answer are there before the next question. A question
  // that rejects ends the round and rejects `look` too.
  for (const ask of followed) await ask()
}
/**
 * Filled while a page is set up. The factory below is hoisted above the imports by Vitest, so it
 * must not read this variable itself; only the function that it returns does, and that runs later.
 */
let followed: (() => Promise<void>)[] = []
// Collects the questions instead of asking them by itself. Without this, answers could arrive
// between any two steps of a test.
vi.mock('@/studio/workbench/useFollowedParts', () => ({
  useFollowedParts(running: () => unknown[], ask: (part: unknown) => Promise<unknown>) {
    followed.push(async () => {
      // `running` is called anew in each round, so parts that were ordered after the page was
      // mounted are asked about as well.
      for (const part of running()) await ask(part)
    })
  },
}))

/** What the service answers, by method. */
let answers: Record<
  string,
  (body: Fields) => ReturnType<typeof success> | Promise<ReturnType<typeof success>>
>
/** The drama as the service has it. */
let saved: Fields
/**
 * The points of the user. The usual balance answer reads this at each request, so a test can
 * change it midway.
 */
let balance: number
/**
 * Counts the charges that were requested, also those that the service refused or left without an
 * answer.
 */
const charges = () => sentMethods().filter((method) => method === 'AiDrama.deductPoints').length
/**
 * A drama without a page, for tests that need only the history. Its task is number 7, like that of
 * `open`.
 */
const read = (data: Fields) => dramaOf({ task_id: 7, data })
const photo = 'https://a/photo.webp'

/** The page of a drama whose people and places have their pictures, unless told otherwise. */
async function open(data: Fields = {}) {
  // Merged one level deep: a test that gives its own `characters` or `script_result` replaces the
  // usual one whole, title included.
  const usual = { script_result: { title: '湖' }, characters: [{ name: '小满', photo }] }
  saved = { has_task: true, task_id: 7, step: 2, data: { ...usual, ...data } }
  // Drops the questions of the pages of earlier tests; otherwise `look` would go on asking for
  // them.
  followed = []
  // Runs as the setup of a component, because parts such as the history hook into its unmounting.
  // The record comes before the desk, and pictures and clips share that one desk and drama, as
  // their charges have to know of each other.
  const setup = () => {
    const history = useHistory()
    const record = useRecord({ task: saved, history })
    const desk = useDesk(record)
    const { drama } = record
    const script = useScript(drama, async (fresh) => takeScript(drama, fresh))
    return {
      history,
      record,
      desk,
      drama,
      script,
      pictures: usePictures(drama, desk),
      clips: useClips(drama, desk),
    }
  }
  // Has no value until the page stack has rendered the component, hence the wait for `shown`
  // before its first use.
  let page!: ReturnType<typeof setup>
  const Page = defineComponent(() => {
    page = setup()
    return () => null
  })
  pageStack.start({ 'pages/index/index': { tab: 0 }, drama: { page: async () => ({ default: Page }) } })
  void pageStack.relaunch('/drama')
  const app = createApp(PageStack)
  app.mount(document.createElement('div'))
  // Unmounting lets the page take back its listeners, so that it does not react to events of the
  // next test.
  onTestFinished(() => app.unmount())
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  await page.record.open()
  return page
}

beforeEach(() => {
  useUserStore().setToken('me')
  balance = 1000
  // Built anew for each test, so nothing that a test replaces lasts beyond it. By default each
  // step of a single clip succeeds and its job, c1, is finished at the first question.
  answers = {
    'Video.GetBalance': () => success({ balance }),
    'AiDrama.GetLatestTask': () => success(saved),
    'AiDrama.SaveProgress'({ step, data }) {
      // The drama arrives as JSON text. Once parsed it becomes the service's copy, so the next
      // `AiDrama.GetLatestTask` tells what the page has saved, or what a test has changed in it
      // since.
      saved = { ...saved, step, data: JSON.parse(asText(data)) }
      return success({ task_id: 7 })
    },
    'AiDrama.deductPoints': () => success({ deduct_id: 1 }),
    'AiDrama.createVideoTask': () => success({ task_id: 'c1' }),
    'AiDrama.queryVideoTask': () => success({ status: 'completed', video_url: 'https://platform/1.mp4' }),
  }
  // The entry is looked up at each request. A method without one succeeds with an empty answer,
  // which is why starting a batch or refunding points works in tests that don't mention it.
  serve((method, body) => answers[method]?.(asRecord(body)) ?? success({}))
})

describe('clips', () => {
  const make = (...shots: Fields[]) => open({ shots })
  type Page = Awaited<ReturnType<typeof make>>
  // A clip that waits in the queue of task 7, the drama of these tests, and has no job of its own
  // yet. Only its index leads to it.
  const queued = { generating: true, _queue: 7 }

  // The text in the editor wins over the stored one and loses its outer spaces. An empty editor
  // counts like a missing one: the second shot is sent with 山, its stored description.
  it('are made in a batch with the descriptions that stand in the editors', async () => {
    const { clips } = await make(
      { description: '海', _editDesc: '海边的猫 ' },
      { description: '山', _editDesc: '' },
      { description: '湖' },
    )
    await clips.makeAll()
    const { data } = sentRequests().find(({ url }) => url.includes('startShotsGeneration'))!
    const sent = JSON.parse(asText(asRecord(data).shots)) as { description: string }[]
    expect(sent.map(({ description }) => description)).toEqual(['海边的猫', '山', '湖'])
  })

  it('of another shape than those before are ordered after their user has read what that means', async () => {
    const filmedWith = { ratio: '9:16', resolution: '720P', videoModel: 'vidu-q3-turbo' }
    const old = { description: '海', videoUrl: 'https://a/1.mp4', filmedWith }
    const { drama, clips } = await make(old, old, { description: '山' }, { description: '湖' })
    drama.ratio = '16:9'
    // Holds for one question only. Later ones get the usual answer of `modal`, by which the order
    // goes ahead, as the charges below show.
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await clips.make(drama.shots[2]!)
    expect(charges()).toBe(0)
    expect(modal.mock.lastCall![0].content).toMatch('已有 2 个分镜视频是竖屏，接下来生成的是横屏')
    // Two clips of 15 points each make 30.
    expect(modal.mock.lastCall![0].content).toMatch('重新生成为横屏需要 30 积分')
    await clips.make(drama.shots[2]!)
    await clips.make(drama.shots[3]!)
    expect(charges()).toBe(2)
    // The refusal was not remembered, so the second try asked again. The consent was: the fourth
    // shot is ordered without a third question.
    expect(modal).toHaveBeenCalledTimes(2)
  })

  it('whose shape was changed on another phone are not paid for before their user has read it', async () => {
    const filmedWith = { ratio: '9:16', resolution: '720P', videoModel: 'vidu-q3-turbo' }
    const old = { description: '海', videoUrl: 'https://a/1.mp4', filmedWith }
    const { clips } = await make(old, { description: '山' })
    // Changed in the service's copy alone, while the page still has the old shape. The order has
    // to fetch this copy and compare the shapes before it charges, not after.
    saved.data = { ...asRecord(saved.data), ratio: '16:9' }
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await clips.makeAll()
    expect(modal.mock.lastCall![0].title).toBe('画面比例不一致')
    expect(charges()).toBe(0)
  })

  it('are not paid before somebody has described them', async () => {
    const { drama, clips } = await make({ description: '海' })
    clips.add()
    await clips.make(drama.shots[1]!)
    // The first shot has its words and could be made, yet nothing is charged for the batch while
    // another shot has none.
    await clips.makeAll()
    expect(charges()).toBe(0)
    drama.shots[1]!._editDesc = '山'
    await clips.makeAll()
    // Both shots are made now, and one charge covers the whole batch.
    expect(charges()).toBe(1)
  })

  it.each([
    { when: 'the points are short', fail: () => (balance = 2) },
    {
      when: 'the service refuses',
      fail: () => (answers['AiDrama.createVideoTask'] = () => refuse(400, '忙')),
    },
  ])('keep the words that they were made with when $when', async ({ fail }) => {
    // The clip that exists was made from 海, while 山 is only in the editor. A failed order must not
    // move it into `description`, or the old clip would stand beside words that it was not made
    // with.
    const { drama, clips } = await make({ description: '海', _editDesc: '山', videoUrl: 'https://a/1.mp4' })
    fail()
    await clips.make(drama.shots[0]!)
    expect(drama.shots[0]).toMatchObject({ description: '海', _editDesc: '山' })
  })

  // A busy service leaves the refund open, so it is asked for again with the next order: two
  // requests. A plain no settles it after one.
  it.each([
    { answer: 'is busy', ret: 500, refunds: 2 },
    { answer: 'has said no', ret: 400, refunds: 1 },
  ])(
    'that were refused ask for their points $refunds times when the service $answer at first',
    async ({ ret, refunds }) => {
      const { drama, clips } = await make({ description: '海' }, { description: '山' })
      answers['AiDrama.createVideoTask'] = () => refuse(400, '忙')
      answers['AiDrama.refundPoints'] = () => refuse(ret, '忙')
      await clips.make(drama.shots[0]!)
      answers['AiDrama.createVideoTask'] = () => success({ task_id: 'c1' })
      answers['AiDrama.refundPoints'] = () => success({})
      await clips.make(drama.shots[1]!)
      expect(sentMethods().filter((method) => method === 'AiDrama.refundPoints')).toHaveLength(refunds)
    },
  )

  // After a plain no the points are still spent, so they pay for the second clip and 15 is charged
  // once. After a 502 nobody knows whether they came back. The refund is asked for again, the
  // answer says that they were returned already, and the second clip needs a charge of its own: 15
  // and 15.
  it.each([
    { when: 'the service keeps their points', first: refuse(400, '不可退回'), sums: [15] },
    { when: 'they may have come back', first: http(502, '<html>'), sums: [15, 15] },
  ])('that were refused are charged $sums in all when $when', async ({ first, sums }) => {
    const { drama, clips } = await make({ description: '海' }, { description: '山' })
    answers['AiDrama.createVideoTask'] = () => refuse(400, '忙')
    answers['AiDrama.refundPoints'] = () => first
    await clips.make(drama.shots[0]!)
    answers['AiDrama.createVideoTask'] = () => success({ task_id: 'c1' })
    answers['AiDrama.refundPoints'] = () => refuse(400, '已退回')
    await clips.make(drama.shots[1]!)
    expect(drama.shots[1]).toMatchObject({ generating: true })
    const sent = sentRequests().filter(({ url }) => url.includes('deductPoints'))
    expect(sent.map(({ data }) => asRecord(data).total_points)).toEqual(sums)
  })

  it.each([
    { charge: 'is made 20 seconds later', seconds: 20, isMade: true },
    { charge: 'is never made', seconds: Infinity, isMade: false },
  ])('whose charge gets no answer and $charge are ordered: $isMade', async ({ seconds, isMade }) => {
    // With `shouldAdvanceTime` the fake clock also moves along with real time, so short waits end
    // by themselves, while long ones are skipped by advancing it by hand.
    vi.useFakeTimers({ shouldAdvanceTime: true })
    onTestFinished(() => void vi.useRealTimers())
    const { drama, clips } = await make({ description: '海' })
    // With `Infinity` this moment never comes and the log stays empty. Otherwise an entry of -15
    // appears once the faked clock has passed 20 seconds.
    const madeAt = Date.now() + seconds * 1000
    answers['AiDrama.deductPoints'] = () => http(504, '<html>')
    answers['Tenant.tenantPointsLog'] = () =>
      success({
        list: Date.now() < madeAt ? [] : [{ id: 1, project_code: 'ai_drama', change_points: -15 }],
      })
    // Not awaited here, since the order ends only after the clock has been advanced.
    const made = clips.make(drama.shots[0]!)
    await vi.advanceTimersByTimeAsync(40_000)
    await made
    expect(drama.shots[0]).toMatchObject({ generating: isMade })
    // The missing answer must not lead to a second charge, as the first one may still be made. The
    // log of points decides instead.
    expect(charges()).toBe(1)
    // Settled in both cases: the charge either paid for the clip or was found never to have been
    // made, so no later order may count on it.
    expect(ownNote('DRAMA_CHARGES', { outlivesLogin: true }).read()).toEqual({ open: [] })
  })

  it('lead to more points when only their charge tells that they are short', async () => {
    // A balance that can't be read does not stop the order. That leaves the charge as the first to
    // tell of the shortage, and its refusal has to open the same offer, with the 15 points that
    // are needed.
    answers['Video.GetBalance'] = () => http(502, '<html>')
    answers['AiDrama.deductPoints'] = () => refuse(402, '积分不足')
    const { clips, desk } = await make({ description: '海' })
    await clips.makeAll()
    expect(desk.points.shortage).toEqual({ isOpen: true, cost: 15 })
  })

  it('that never arrived are not taken for older ones, which their queue tells of late', async () => {
    vi.useFakeTimers({ shouldAdvanceTime: true })
    onTestFinished(() => void vi.useRealTimers())
    const { drama, clips } = await make({ description: '海' })
    // An earlier job under the same index. Its presence must not pass for proof that the new batch
    // was accepted.
    const old = success({ shot_results: [{ index: 0, taskId: 'c0', status: 'failed' }] })
    answers['AiDrama.getShotsProgress'] = () => {
      // The first question fails, so c0 turns up only from the second one on and could look like a
      // job that has just begun.
      answers['AiDrama.getShotsProgress'] = () => old
      return refuse(500, '系统繁忙')
    }
    // A 502 leaves open whether the batch has begun, so the order has to ask the queue before it
    // gives up and wants its points back.
    answers['AiDrama.startShotsGeneration'] = () => http(502, '<html>')
    const made = clips.makeAll()
    await vi.advanceTimersByTimeAsync(60_000)
    await made
    expect(drama.shots[0]).toMatchObject({ generating: false })
    expect(sentMethods()).toContain('AiDrama.refundPoints')
  })

  it('of a refused batch tell whose text was refused', async () => {
    const { drama, clips } = await make({ description: '海' }, { description: '血腥' }, { description: '湖' })
    // The refusal is for the batch as a whole and names no shot. The texts are then checked one by
    // one to find the culprit, and only its shot gets the message.
    answers['AiDrama.startShotsGeneration'] = () => refuse(2002, '该内容不符合平台规则')
    answers['Content.CheckText'] = ({ text }) =>
      success({ code: asText(text).startsWith('血腥') ? 2002 : 200, msg: '该内容不符合平台规则' })
    await clips.makeAll()
    expect(drama.shots.map(({ error }) => error)).toEqual(['', '该内容不符合平台规则', ''])
  })

  it('that were ordered while an older answer was on its way are not judged by it', async () => {
    const { drama, clips } = await make({ description: '海', ...queued }, { description: '山' })
    let arrive = () => {}
    const progress = {
      status: 'completed',
      total: 1,
      completed: 1,
      shot_results: [{ index: 0, status: 'failed' }],
    }
    // Stays unanswered until `arrive` is called, which puts the order of the second shot between
    // the question and its answer.
    answers['AiDrama.getShotsProgress'] = () =>
      new Promise((resolve) => (arrive = () => resolve(success(progress))))
    const asked = look()
    await vi.waitFor(() => expect(sentMethods()).toContain('AiDrama.getShotsProgress'))
    answers['AiDrama.getShotsProgress'] = () => success(progress)
    await clips.makeAll()
    arrive()
    await asked
    // The answer lacks the second shot only because it was asked for before that shot was ordered.
    // A completed queue without it must not count as a failure here.
    expect(drama.shots).toMatchObject([{ error: '生成失败' }, { generating: true, error: '' }])
  })

  it.each([
    { how: 'singly', made: { _localPoll: true } },
    { how: 'in a batch', made: { _queue: 7 } },
  ])('ordered $how that take too long can be ordered anew, and still come', async ({ made }) => {
    // One second more than the ten minutes that a clip may take.
    const _submitTime = Date.now() - 601_000
    const { drama } = await make({ description: '海', generating: true, taskId: 'c1', _submitTime, ...made })
    const answer = (status: string) => {
      const shot_results = [{ index: 0, taskId: 'c1', status, videoUrl: 'https://a/1.mp4' }]
      // Both ways of asking are prepared, through the queue and by the job itself, so that one
      // body serves both rows.
      answers['AiDrama.getShotsProgress'] = () => success({ status: 'running', total: 1, shot_results })
      answers['AiDrama.queryVideoTask'] = () => success({ status, video_url: 'https://platform/1.mp4' })
    }
    answers['AiDrama.UploadShotVideo'] = () => success({ oss_url: 'https://a/1.mp4' })
    answer('processing')
    await look()
    expect(drama.shots[0]).toMatchObject({ generating: false, error: '生成超时（10分钟），请重新生成' })
    // The shot is no longer `generating`, but it has kept its `taskId` and is still asked about. A
    // clip that was paid for is taken even after its time was up, and only then is the id cleared.
    answer('completed')
    await look()
    expect(drama.shots[0]).toMatchObject({ videoUrl: 'https://a/1.mp4', error: '', taskId: '' })
  })

  it('that were late and have been ordered anew are not taken for the old ones by an older answer', async () => {
    const _submitTime = Date.now() - 601_000
    const { drama, clips } = await make({
      description: '海',
      taskId: 'c1',
      _queue: 7,
      _submitTime,
      error: '生成超时',
    })
    let arrive = () => {}
    const shot_results = [{ index: 0, taskId: 'c1', status: 'completed', videoUrl: 'https://a/old.mp4' }]
    const progress = { status: 'running', total: 1, shot_results }
    answers['AiDrama.getShotsProgress'] = () =>
      new Promise((resolve) => (arrive = () => resolve(success(progress))))
    const asked = look()
    await vi.waitFor(() => expect(sentMethods()).toContain('AiDrama.getShotsProgress'))
    // Questions from here on are answered at once with the same old job, so the new order has to
    // tell c1 from its own clip as well.
    answers['AiDrama.getShotsProgress'] = () => success(progress)
    await clips.makeAll()
    arrive()
    await asked
    // The held answer reports c1 as completed, but the shot has been ordered anew since the
    // question. Taking old.mp4 would end the wait for the new clip.
    expect(drama.shots[0]).toMatchObject({ generating: true, videoUrl: '' })
  })

  it('of which the queue knows nothing any more can be ordered again', async () => {
    const { drama } = await make({ description: '海', ...queued })
    // An empty queue can never deliver the clip. Without this ending the shot would stay
    // `generating` and could not be ordered again.
    answers['AiDrama.getShotsProgress'] = () => success({ status: 'idle', total: 0, shot_results: [] })
    await look()
    expect(drama.shots[0]).toMatchObject({ generating: false, error: '生成失败' })
  })

  it('are asked for by their own job where another script had one made under their number since', async () => {
    const { drama } = await make({ description: '海', ...queued, taskId: 'c1' })
    // The same index, but job c2 instead of the c1 that the shot waits for. The number of a shot
    // says nothing once a job is known, so 2.mp4 must not be taken.
    const shot_results = [{ index: 0, status: 'completed', taskId: 'c2', videoUrl: 'https://a/2.mp4' }]
    answers['AiDrama.getShotsProgress'] = () => success({ status: 'completed', total: 1, shot_results })
    answers['AiDrama.UploadShotVideo'] = () => success({ oss_url: 'https://a/1.mp4' })
    // Two rounds are enough to see that the queue speaks of another job and to fetch c1 by its own
    // id.
    await look()
    await look()
    expect(drama.shots[0]).toMatchObject({ generating: false, videoUrl: 'https://a/1.mp4' })
  })

  it('in a state that nobody knows still run, though their queue has ended', async () => {
    const { drama } = await make({ description: '海', ...queued })
    // The job is still listed, unlike in an empty queue, so the end of the queue alone does not
    // make it a failure.
    const shot_results = [{ index: 0, status: 'transferring', taskId: 'c1' }]
    answers['AiDrama.getShotsProgress'] = () => success({ status: 'completed', total: 1, shot_results })
    await look()
    expect(drama.shots[0]).toMatchObject({ generating: true, error: '' })
  })

  // Three clips cost 45 points, and 30 are left over. Singly, the first takes 15 of them, and the
  // batch of two needs 30 but finds 15, so 15 is charged. As one batch, 45 less 30 leaves 15 as
  // well, and the second call finds nothing more to order.
  it.each([
    { how: 'singly', order: ({ clips, drama }: Page) => clips.make(drama.shots[0]!) },
    { how: 'in a batch', order: ({ clips }: Page) => clips.makeAll() },
  ])(
    'ordered $how are paid with the points that were taken for clips that never began',
    async ({ order }) => {
      const page = await make({ description: '海' }, { description: '山' }, { description: '湖' })
      // They were meant for another drama.
      const paid = { at: 1, task_id: 3, type: 'shot', points: 30, deduct_id: 0 }
      ownNote('DRAMA_CHARGES', { outlivesLogin: true }).write({ open: [paid] })
      await order(page)
      await page.clips.makeAll()
      expect(page.drama.shots.every(({ generating }) => generating)).toBe(true)
      const sums = sentRequests().filter(({ url }) => url.includes('deductPoints'))
      expect(sums).toMatchObject([{ data: { total_points: 15, amount: 5 } }])
    },
  )

  it('do not wait for another phone because of what this one has paid', async () => {
    vi.useFakeTimers({ shouldAdvanceTime: true })
    onTestFinished(() => void vi.useRealTimers())
    const { drama, clips } = await make({ description: '海' }, { description: '山' }, { description: '湖' })
    answers['AiDrama.deductPoints'] = () =>
      success({ deduct_id: 1, points: 15, balance_after: (balance -= 15) })
    // The service reads the balance at once, and tells it late.
    answers['Video.GetBalance'] = () => {
      // Read before the pause, so the answer may already be outdated by this phone's own charges
      // when it arrives. Such a difference must not be taken for the spending of another phone.
      const answer = success({ balance })
      return pause(500).then(() => answer)
    }
    const made = drama.shots.map((shot) => clips.make(shot))
    // All three charges have to be out within 2.5 seconds, which leaves little room for waiting
    // beyond the late balance answers.
    await vi.advanceTimersByTimeAsync(2500)
    expect(charges()).toBe(3)
    await Promise.all(made)
  })

  it('are ordered, though the balance always looks as if another phone had paid, too', async () => {
    vi.useFakeTimers({ shouldAdvanceTime: true })
    onTestFinished(() => void vi.useRealTimers())
    const { drama, clips } = await make({ description: '海' })
    // From 1000 points a charge of 15 should leave 985. The answer says 500 each time, so the
    // difference never goes away and waiting for it to settle must have an end.
    answers['AiDrama.deductPoints'] = () => success({ deduct_id: 1, points: 15, balance_after: 500 })
    const made = clips.make(drama.shots[0]!)
    await vi.advanceTimersByTimeAsync(20_000)
    await made
    expect(drama.shots[0]).toMatchObject({ generating: true })
    const refunds = sentMethods().filter((method) => method === 'AiDrama.refundPoints').length
    // Charges may be given back and made again on the way. What counts is that one more was made
    // than returned.
    expect(charges() - refunds).toBe(1)
  })

  it('that could not be stored are stored again for nothing', async () => {
    const { drama, clips } = await make({
      description: '海',
      generating: true,
      _localPoll: true,
      taskId: 'c1',
    })
    answers['AiDrama.UploadShotVideo'] = () => refuse(500, '转存失败')
    // The job itself is finished and only storing its clip fails. After these rounds the attempts
    // have ended and the shot stands without a video.
    for (let attempt = 0; attempt < 4; attempt++) await look()
    expect(drama.shots[0]).toMatchObject({ generating: false, videoUrl: '' })
    // The question before removing warns that the points are not returned. Declining it keeps the
    // shot, which the rest of the test needs.
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await clips.remove(drama.shots[0]!)
    expect(modal.mock.lastCall).toMatchObject([{ content: expect.stringContaining('不退积分') }])
    answers['AiDrama.UploadShotVideo'] = () => success({ oss_url: 'https://a/1.mp4' })
    // Takes up the finished job c1 instead of ordering a new one, hence no charge at the end.
    await clips.makeAll()
    await look()
    expect(drama.shots[0]).toMatchObject({ generating: false, videoUrl: 'https://a/1.mp4', error: '' })
    expect(charges()).toBe(0)
  })
})

describe('what was ordered', () => {
  /** Another phone saves its drama before the service has accepted the clips. */
  async function orderWhile(change: Fields) {
    const page = await open({ shots: [{ description: '海' }, { description: '山' }] })
    answers['AiDrama.startShotsGeneration'] = () => {
      // Changed within the answer, so the page meets a different saved drama as soon as its order
      // has been accepted and has to join the two.
      saved = { ...saved, data: { ...asRecord(saved.data), ...change } }
      return success({})
    }
    await page.clips.makeAll()
    return page
  }

  it('stays when another phone has stored a late clip for the same shot meanwhile', async () => {
    const late = { description: '海', videoUrl: 'https://a/late.mp4' }
    const { drama } = await orderWhile({ shots: [late, { description: '山边' }] })
    expect(drama.shots).toMatchObject([{ generating: true }, { generating: true, _queue: 7 }])
    // The order wins over the late clip in the service's copy too, not just on the page; otherwise
    // other phones would not learn of the running job.
    expect(asRecord(saved.data).shots).toMatchObject([{ generating: true }, { generating: true }])
  })

  it('lies in the history when another phone has had the script written anew meanwhile', async () => {
    const { drama, history } = await orderWhile({
      script_result: { title: '雪' },
      shots: [{ description: '雪' }],
    })
    expect(drama).toMatchObject({ script: { title: '雪' }, shots: [{ generating: false }] })
    // The clips belong to 湖, so they go into the history with it and still count as being made.
    // The new script's shot must not inherit them, though it has the same index.
    expect(history.versions.value).toMatchObject([{ title: '湖', shots: [{ generating: true }, {}] }])
  })

  it('is made with the settings and texts that were paid for', async () => {
    const { drama, clips } = await open({ shots: [{ description: '海', duration: 4 }] })
    // These changes fall exactly between the payment and the order. The order must use what was
    // read before the charge: 4 seconds for 12 points, and not the 10 seconds that stand in the
    // shot by then.
    answers['AiDrama.deductPoints'] = () => {
      Object.assign(drama, { resolution: '1080P' })
      Object.assign(drama.shots[0]!, { _editDesc: '山', duration: 10 })
      return success({ deduct_id: 1 })
    }
    await clips.make(drama.shots[0]!)
    const sent = (method: string) => sentRequests().find(({ url }) => url.includes(method))!.data
    expect(sent('deductPoints')).toMatchObject({ total_points: 12, amount: 4, resolution: '720p' })
    expect(sent('createVideoTask')).toMatchObject({ duration: 4, resolution: '720P' })
    // The words that were paid for stay as the description, while what was typed meanwhile remains
    // in the editor for a later clip.
    expect(drama.shots[0]).toMatchObject({ description: '海', _editDesc: '山', duration: 10 })
  })
})

describe('pictures', () => {
  /** The platform refuses what it does not like, and numbers the jobs that it takes. */
  function draw(refused = /^$/) {
    // Counts accepted jobs only, so p1 is the first picture that was really begun, however many
    // wordings were refused before it.
    let jobs = 0
    answers['Bailian.Proxy'] = ({ body }) =>
      refused.test(asText(body))
        ? success({ http_code: 400, data: { message: 'Input data may contain inappropriate content.' } })
        : success({ http_code: 200, data: { output: { task_id: `p${++jobs}` } } })
  }

  const stateOf = ({ imageTaskId }: { imageTaskId: string }) => imageTaskId

  it('two people and two places of one name get one each', async () => {
    draw()
    const locations = [{ name: '街' }, { name: '街' }]
    const script_result = { title: '湖', locations }
    const { drama, pictures } = await open({ characters: ['小满', '小满'], script_result })
    // All four are started at once. Names can't tell these parts apart, so each job has to find
    // its way back to the very object that it was ordered for.
    await Promise.all([...drama.people, ...drama.script!.locations].map(pictures.make))
    expect([...drama.people, ...drama.script!.locations].map(stateOf)).toEqual(['p1', 'p2', 'p3', 'p4'])
  })

  // Each refusal leads to a plainer wording: first another style, then no description, and at last
  // no name either. In the last row even 湖's kind of short form would still contain the refused
  // name, so only the general words for an indoor scene are left.
  it.each([
    { refused: 'nothing', place: { name: '湖', description: '雪' }, words: '湖。雪。真人实拍' },
    {
      refused: 'the way of shooting',
      place: { name: '湖', description: '雪' },
      words: '湖。雪。写实摄影',
      no: /实拍/,
    },
    { refused: 'its description', place: { name: '湖', description: '血腥' }, words: '湖。写实摄影' },
    { refused: 'its name', place: { name: '血腥', description: '雪' }, words: '内景，没有人物。写实摄影' },
  ])('a place is drawn with "$words" when $refused is refused', async ({ place, words, no = /血腥/ }) => {
    draw(no)
    const { drama, pictures } = await open({ script_result: { title: '湖', locations: [place] } })
    await pictures.make(drama.script!.locations[0]!)
    expect(drama.script!.locations[0]).toMatchObject({ imageTaskId: 'p1', imageTaskStatus: 'RUNNING' })
    const last = sentRequests()
      .filter(({ url }) => url.includes('Bailian'))
      .at(-1)!
    expect(asRecord(last.data).body).toContain(`场景背景图：${words}`)
  })

  // A `busy` of 1 means that storing the picture fails once and then works. 99 is more than the 40
  // rounds below, so the service never recovers and the picture has to end as failed. A plain no
  // ends it without another try.
  it.each([
    { answer: 'is busy once', ret: 500, busy: 1, state: { photo, imageTaskStatus: 'SUCCEEDED' } },
    { answer: 'stays busy', ret: 500, busy: 99, state: { imageTaskStatus: 'FAILED' } },
    { answer: 'has said no', ret: 400, busy: 1, state: { imageTaskStatus: 'FAILED' } },
  ])('one that is finished ends as $state when the service $answer', async ({ ret, busy, state }) => {
    const { drama } = await open({
      characters: [{ name: '小满', imageTaskId: 'p1', imageTaskStatus: 'RUNNING' }],
    })
    const output = { task_status: 'SUCCEEDED', results: [{ url: 'https://platform/1.webp' }] }
    answers['Bailian.Proxy'] = () => success({ http_code: 200, data: { output } })
    let asked = 0
    answers['AiDrama.UploadCharacterPhoto'] = () =>
      asked++ < busy ? refuse(ret, '系统繁忙') : success({ oss_url: photo })
    // A round may reject while storing fails; that is ignored, since only the state after all
    // rounds matters.
    for (let round = 0; round < 40; round++) await look().catch(() => undefined)
    expect(drama.people[0]).toMatchObject(state)
  })

  it('a person whose name is refused is drawn without it, and one with a refused description is not', async () => {
    draw()
    answers['Content.CheckText'] = ({ text }) =>
      success({ code: /赌/.test(asText(text)) ? 2002 : 200, msg: '该内容不符合平台规则' })
    const characters = [
      { name: '赌王', prompt: '短发' },
      { name: '阿铁', prompt: '赌徒' },
    ]
    const { drama, pictures } = await open({ characters })
    await pictures.makeAll()
    // The name can be left out of a picture, but the description says what to draw. The second
    // person therefore gets a reason instead of a job.
    expect(drama.people).toMatchObject([
      { imageTaskId: 'p1' },
      { imageTaskId: '', _failReason: '内容未通过审核' },
    ])
    const { data } = sentRequests().find(({ url }) => url.includes('Bailian'))!
    expect(asText(asRecord(data).body)).not.toContain('赌王')
  })

  it('none is paid for when the points are too few for all that were ordered', async () => {
    draw()
    // Not enough for both pictures. The sum has to be checked for all of them before the first
    // charge, or one would be paid for and the other left behind.
    balance = 15
    const { pictures } = await open({ characters: ['小满', '阿铁'] })
    await pictures.makeAll()
    expect(charges()).toBe(0)
  })

  it('those whose turn had not come are not paid for when their drama is dropped', async () => {
    draw()
    const { drama, record, pictures } = await open({ characters: ['小满', '阿铁', '老陈', '小雨'] })
    answers['AiDrama.deductPoints'] = () => {
      // The drama is dropped while the first charge is on its way. That one is paid for already
      // and has to be refunded; the other three must notice the drop before their turn and charge
      // nothing.
      record.close()
      return success({ deduct_id: 1 })
    }
    await Promise.all(drama.people.map(pictures.make))
    expect(charges()).toBe(1)
    expect(sentMethods()).toContain('AiDrama.refundPoints')
  })
})

it.each(['AiDrama.queryScriptStatus', 'AiDrama.getGeneratedScript'])(
  'a script arrives, though the service is too busy for %s at first',
  async (method) => {
    vi.useFakeTimers({ shouldAdvanceTime: true })
    onTestFinished(() => void vi.useRealTimers())
    const { drama, script } = await open()
    answers['AiDrama.queryScriptStatus'] = () => success({ status: 'script_generated' })
    answers['AiDrama.getGeneratedScript'] = () => success({ script: { title: '雪' } })
    const answer = answers[method]!
    answers[method] = () => {
      // Puts the good answer back before refusing, so only the first request of this method fails
      // and the next try goes through.
      answers[method] = answer
      return refuse(500, '系统繁忙')
    }
    script.follow()
    await vi.advanceTimersByTimeAsync(5000)
    expect(drama.script).toMatchObject({ title: '雪' })
    expect(script.job).toMatchObject({ isRunning: false, failure: '' })
  },
)

describe('earlier scripts', () => {
  const script = (title: string) => ({ script_result: { title, shots: [{ description: '海' }] } })
  const clip = { description: '海', videoUrl: 'https://a/1.mp4' }

  it.each([
    { what: 'a picture', paid: { characters: [{ name: '小满', photo }] } },
    {
      what: 'a picture that is being drawn',
      paid: { characters: [{ name: '小满', imageTaskId: 'p1', imageTaskStatus: 'RUNNING' }] },
    },
    { what: 'a clip', paid: { shots: [clip] } },
    { what: 'a clip that is being made', paid: { shots: [{ generating: true, _queue: 7 }] } },
  ])('with $what outlast any number of others on which nothing was spent', ({ paid }) => {
    const { keep, versions } = useHistory()
    keep(read({ ...script('湖'), ...paid }))
    keep(read(script('湖')))
    // The unpaid 湖 is covered by the paid one and adds no entry. With the tenth of these there are
    // 11 versions, and the oldest unpaid one, 湖1, goes although the paid one is older. After all
    // twelve, ten remain: 湖4 to 湖12 and the paid 湖.
    for (let count = 1; count <= 12; count++) keep(read(script(`湖${count}`)))
    expect(versions.value).toHaveLength(10)
    expect(versions.value.map(paidParts).filter(Boolean)).toHaveLength(1)
  })

  it('give way to the same one with all of their parts, and to no other', () => {
    const { keep, versions } = useHistory()
    keep(read({ ...script('湖'), shots: [clip] }))
    keep(read({ ...script('湖'), shots: [clip], characters: [{ name: '小满', photo }] }))
    // The second version has the same script and the same clip plus a picture, so it covers the
    // first and replaces it.
    expect(versions.value.map(paidParts)).toEqual(['1 张图片、1 个分镜视频'])
    keep(read({ ...script('湖'), shots: [{ ...clip, videoUrl: 'https://a/2.mp4' }] }))
    // Another clip for the same script: neither version has all that was paid for in the other, so
    // both must stay.
    expect(versions.value).toHaveLength(2)
  })

  it('come back with the shape of their clips, for those that follow', async () => {
    const { drama, clips, history } = await open({ ...script('湖'), shots: [{ description: '海' }] })
    const { keep, versions, take } = history
    await clips.make(drama.shots[0]!)
    drama.ratio = '16:9'
    // A version holds script, people and shots, but not the ratio of the drama. The old shape
    // survives only in the `filmedWith` of its clip.
    keep(drama)
    expect(
      await take({ drama, look: async () => {}, isDropped: () => false }, versions.value[0]!, (parts) =>
        Object.assign(drama, parts),
      ),
    ).toBe(true)
    // Taken from the last clip of the version that came back, so that the shots still to be made
    // will match it.
    expect(drama.ratio).toBe('9:16')
  })

  // Only the first row blocks: the clip waits in this drama's own queue without a job, and after a
  // change its index would lead to a shot of the other script. A `taskId` finds the clip by
  // itself, and queue 6 is not that of task 7.
  it.each([
    { where: 'still waits in the queue of the task', job: { _queue: 7 }, may: false },
    { where: 'has begun', job: { _queue: 7, taskId: 'c1' }, may: true },
    { where: 'waits in the queue of another task', job: { _queue: 6 }, may: true },
  ])('may take the place of one whose clip $where: $may', async ({ job, may }) => {
    const drama = read({ ...script('湖'), shots: [{ generating: true, ...job }] })
    expect(await useHistory().mayGiveWay({ drama, look: async () => {}, isDropped: () => false })).toBe(may)
  })
})

// The status `processing` alone does not decide: it stands for a draft while task 7 is still the
// latest one, and for a film once the latest is another. Being older is not enough either, as the
// second row shows.
it.each([
  { is: 'the draft to go on with', latest: 7, status: 'processing', expected: false },
  { is: 'older than another draft', latest: 8, status: 'shots_generated', expected: false },
  { is: 'being joined', latest: 8, status: 'processing', expected: true },
  { is: 'finished', latest: 0, status: 'success', expected: true },
])('a drama that is $is counts as a film: $expected', async ({ latest, status, expected }) => {
  answers['AiDrama.GetLatestTask'] = () => success({ task_id: latest })
  answers['AiDrama.QueryComposite'] = () => success({ status })
  expect(await hasFilm(7)).toBe(expected)
})
