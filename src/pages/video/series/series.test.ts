import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { priceList } from '@/points/points'
import { refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { createTask } from '@/service/tasks'
import type { PaidRequest } from '@/studio/studio'
import type { Fields } from '@/utils/values'
import { endSeries } from '@/works/series'
import { kinds, type SeriesKind } from './kinds'
import { buildStagePrompt, type Series } from './prompts'
import { stageSeries } from './stageSeries'
import { pickSeriesStages, type ProcessStage, replaceStages, settleWeight, typeWeight } from './stages'

const { medical, slim } = kinds
const [skin, surgery] = medical.industries

// First and last rows are fixed, and the rest are rounded steps through what lies between. For 5
// of 9 rows, 3 are wanted from 7, so the step is 6 / 2 = 3 and rows 2, 5 and 8 come out. Asking
// for 9 of 8 gives a step of 5 / 6, where places 3 and 4 both round to the same row: row 5 stands
// twice instead of the list running short.
it.each([
  { of: '2 of the skin care', table: skin!, count: 2, rows: [1, 9] },
  { of: '5 of the skin care', table: skin!, count: 5, rows: [1, 2, 5, 8, 9] },
  { of: '9 of the eight treatments', table: surgery!, count: 9, rows: [1, 2, 3, 4, 5, 5, 6, 7, 8] },
  { of: '8 of the slimming', table: slim.industries[0]!, count: 8, rows: [1, 2, 3, 5, 6, 8, 9, 10] },
])('$of stages are spread evenly', ({ table: { stages }, count, rows }) => {
  expect(pickSeriesStages(stages, count).map(({ name }) => name)).toEqual(
    rows.map((row) => stages[row - 1]!.name),
  )
})

describe('a series that is made again', () => {
  const studio = stageSeries(slim)
  const [industry] = slim.industries
  const stages = pickSeriesStages(industry!.stages, 3)
  // The stops inside the name and the description make reading them back harder, since they must
  // not be taken for the end of either. Changing the stage is harmless to the table, because
  // `pickSeriesStages` hands out copies.
  Object.assign(stages[0]!, { name: '第一天。海边', desc: '站着。看海', weight: 180, weightInput: '180' })
  const series = { kind: slim, industry: industry!, description: '长发', photo: '', ratio: '9:16', stages }
  const prompts = stages.map((_, place) =>
    buildStagePrompt({ ...series, id: '', unitPrice: 1 }, place).join(''),
  )
  // `given` writes into the form it gets, so each call has its own clone. `studio.form` stays as
  // it was and can serve as the expected value below.
  const again = (prompts: string[]) => {
    const form = structuredClone(studio.form)
    const media = { image: '', images: [], clips: [], sounds: [] }
    studio.takes!.given!(form, { prompt: prompts[0]!, prompts, total_count: 3, ...media })
    return form
  }

  it('has the stages that the user had written', () => {
    // The cover's prompt yields no stage, so 3 are read from 4 prompts, which equals
    // `total_count`. The description comes back from the middle of the first prompt, not as the
    // whole prompt.
    expect(again([...prompts, '小红书笔记封面图'])).toMatchObject({ prompt: '长发', count: 3, stages })
  })
  it('begins with the usual ones while some pictures are missing', () => {
    // Two stages read against a total of 3 do not make a whole series, so the count stays at 5 and
    // the table's own stages are picked.
    expect(again(prompts.slice(0, 2)).stages).toEqual(studio.form.stages)
  })
})

// The text is cut to the whole number it begins with and then held within 60 to 300. The user is
// told when the trimmed text differs from the result: " 180 " passes silently and keeps its
// spaces, "150.7" does not. A text without a number empties the field and says nothing.
it.each([
  { typed: '200', shown: '200', weight: 200, told: undefined },
  { typed: ' 180 ', shown: ' 180 ', weight: 180, told: undefined },
  { typed: '35', shown: '60', weight: 60, told: '体重已调整为 60 斤（60~300）' },
  { typed: '350', shown: '300', weight: 300, told: '体重已调整为 300 斤（60~300）' },
  { typed: '150.7', shown: '150', weight: 150, told: '体重已调整为 150 斤（60~300）' },
  { typed: '很重', shown: '', weight: undefined, told: undefined },
])('a weight of "$typed" becomes "$shown"', ({ typed, shown, weight, told }) => {
  const stage: ProcessStage = { name: '', desc: '', scenes: [] }
  typeWeight(stage, typed)
  // Typing leaves the field alone even when the weight is already held within its bounds.
  // Otherwise "35" would turn into "60" under the user's fingers.
  expect(stage.weightInput).toBe(typed)
  expect(settleWeight(stage)).toBe(told)
  expect(stage).toMatchObject({ weightInput: shown, weight })
})

it('both weights stay when the number of stages changes', () => {
  const { stages } = slim.industries[0]!
  const old = pickSeriesStages(stages, 5)
  typeWeight(old[0]!, '200')
  typeWeight(old[4]!, '140')
  const picked = replaceStages(old, stages, 3)
  // The last weight moves with the last stage, from index 4 to index 2, and the stage between has
  // none. The table row must stay without a weight, or later picks would inherit it.
  expect(picked.map(({ weight }) => weight)).toEqual([200, undefined, 140])
  expect(stages[0]).not.toHaveProperty('weight')
})

const seriesOf = (kind: SeriesKind, own: Partial<Series> = {}): Series => ({
  id: 'grp_1',
  kind,
  industry: kind.industries[0]!,
  description: '28岁女性',
  photo: '',
  ratio: '3:4',
  unitPrice: 10,
  stages: pickSeriesStages(kind.industries[0]!.stages, 3),
  ...own,
})

it('the first words of a prompt are those by which the works name a series and its pictures', () => {
  // Index 0 is the first part of the prompt, and the pattern is anchored at its start. Rewording
  // these openings means changing whatever recognises a series by them as well.
  expect(buildStagePrompt(seriesOf(medical), 0)[0]).toMatch(/^医美皮肤护理过程图，当前阶段：术前。/)
  expect(buildStagePrompt(seriesOf(slim), 0)[0]).toMatch(/^瘦身塑形过程图，当前阶段：术前基准。/)
})

// 220 and 219 stand on the two sides of one step in the wording, so a shifted bound fails here.
it.each([
  { weight: 220, says: '体态明显圆润丰满' },
  { weight: 219, says: '体态较为丰满圆润' },
  { weight: 109, says: '体态纤细' },
])('a weight of $weight is drawn as "$says"', ({ weight, says }) => {
  const series = seriesOf(slim)
  series.stages[0]!.weight = weight
  expect(buildStagePrompt(series, 0)[3]).toContain(`约为 ${weight} 斤，据此呈现${says}`)
  // Stage 1 was given no weight, so its prompt must not mention a reference weight at all.
  expect(buildStagePrompt(series, 1).join('')).not.toContain('参考体重')
})

// One picture more than the stages is paid, for the cover: 2.5 × (3 + 1) = 10. Without a price the
// usual 10 holds, so 5 stages cost 60. Another model's price counts when the table lacks the usual
// model, even as a text, and a price of 0 stays 0 instead of falling back.
it.each([
  { of: 'the usual picture', config: {}, count: 5, price: 60 },
  { of: '2.5 points a picture', config: { 'gpt-image-2': 2.5 }, count: 3, price: 10 },
  { of: 'another model alone', config: { other: '12.5' }, count: 4, price: 62.5 },
  { of: 'nothing', config: { 'gpt-image-2': 0 }, count: 5, price: 0 },
])('costs $price points for the price of $of', ({ config, count, price }) => {
  const { form, job } = stageSeries(slim)
  const stages = pickSeriesStages(slim.industries[0]!.stages, count)
  // `form.count` is still 5 here, so the row with 3 stages also shows that the total follows the
  // stages themselves.
  expect(job({ ...form, stages }, priceList({ slim_process: { model: config } })).total).toBe(price)
})

describe('after the first picture', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  // Keyed by service method. The text 'refused' makes that method fail with 500 and 'gone' with
  // 404; other values are sent as the successful answer.
  const answers: Record<string, unknown> = {}
  // Counts the first picture too: with 2, the third order is the first to be refused.
  let paidPictures = Infinity
  /** The places of the series that the works have. */
  let made: number[] = []
  // Takes the group's id from the request that announced it, since it is made anew for a run. It
  // can therefore be called only once that request has been sent.
  const recordOf = (batch_index: number) => {
    const { group_id } = sentRequests().find(({ url }) => url.includes('groupTaskInit'))!.data as Fields
    return { request_params: JSON.stringify({ group_id, batch_index }) }
  }
  /** Orders a series of three and lets all follow; answers what the service has heard, without the prompts. */
  async function order(own: Fields, after = () => {}, whileOthersAreSent = () => {}) {
    useUserStore().setToken('anna')
    let task = 0
    serve((method) => {
      if (answers[method] === 'refused') return refuse(500, '繁忙')
      if (answers[method] === 'gone') return refuse(404, '任务不存在')
      // The count rises only for `Video.Create`, because `&&` stops before it for other methods.
      // The hook thus runs from the second picture on, while its request is still without an
      // answer. The next line relies on this count and must stay below.
      if (method === 'Video.Create' && ++task > 1) whileOthersAreSent()
      if (method === 'Video.Create' && task > paidPictures) return refuse(402, '积分不足')
      if (method === 'Video.History') return success({ list: made.map(recordOf) })
      return success(answers[method] ?? (method === 'Video.Create' ? { task_id: task } : {}))
    })
    const { form, job } = stageSeries(slim)
    const stages = pickSeriesStages(slim.industries[0]!.stages, 3)
    const { request } = job({ ...form, prompt: '女性', stages, ...own }, priceList({}))
    // The request is a function here, and calling it prepares the series. `onTaken` is taken out
    // so that `createTask` gets just the request, and it is called with the created task
    // afterwards.
    const { onTaken, ...first } = await (request as () => Promise<PaidRequest>)()
    onTaken?.(await createTask(first))
    // Runs when the first picture has been taken but before time moves, which is where a test can
    // delete the series or change the user.
    after()
    // Waiting happens in faked time; 200 seconds leave room for the polling and for the orders
    // that come after it.
    await vi.advanceTimersByTimeAsync(200_000)
    return sentRequests().map(({ url, data }) => ({
      method: new URL(url).searchParams.get('s')!.replace('App.Video.', ''),
      ...(data as Fields),
    }))
  }
  // Places of the pictures ordered with exactly these reference images. They are sorted because
  // the order of sending is not what the tests are about; 99 is the cover.
  const placesOf = (sent: Fields[], images: string[]) =>
    sent
      .filter((body) => body.method === 'Create' && JSON.stringify(body.images) === JSON.stringify(images))
      .map(({ batch_index }) => Number(batch_index))
      .sort((one, other) => one - other)
  // The indexes are texts, so '0' passes the filter where a number 0 would be dropped. The sort is
  // one of texts too.
  const marked = (sent: Fields[]) =>
    sent
      .filter(({ indexes }) => indexes)
      .map(({ indexes }) => indexes)
      .sort()

  beforeEach(() => {
    // The object itself is constant and `order` reads it, so it is emptied key by key.
    Object.keys(answers).forEach((method) => delete answers[method])
    paidPictures = Infinity
    made = []
  })

  it('the others and the cover show the same woman, and each is marked', async () => {
    // This answer nests its fields in `data` and writes the status in capitals, while others below
    // are flat and in small letters. Both forms have to be understood.
    answers['Video.Query'] = { data: { status: 'SUCCESS', result_url: 'first.png' } }
    const sent = await order({})
    expect(placesOf(sent, [])).toEqual([0])
    // The address of the finished first picture goes along as the reference for the rest, cover
    // included.
    expect(placesOf(sent, ['first.png'])).toEqual([1, 2, 99])
    expect(marked(sent)).toEqual(['0', '1', '2', '99'])
    expect(sent.at(-1)).toMatchObject({ method: 'GenerateGroupNote', industry: '瘦身' })
  })

  it('a photo is there from the start, and nobody waits for a picture', async () => {
    const sent = await order({ mode: 'upload', photo: ['me.png'] })
    expect(placesOf(sent, ['me.png'])).toEqual([0, 1, 2, 99])
    expect(sent.some(({ method }) => method === 'Query')).toBe(false)
  })

  it('nothing is ordered that another run has taken over, but the note is', async () => {
    answers['Video.groupTaskClaim'] = { data: { indexes: [] } }
    const sent = await order({ mode: 'upload', photo: ['me.png'] })
    // Picture 0 is ordered before anything is claimed. The empty claim then leaves nothing for
    // this run to order.
    expect(placesOf(sent, ['me.png'])).toEqual([0])
    expect(sent.at(-1)).toMatchObject({ method: 'GenerateGroupNote' })
  })

  // When claiming fails, the works decide what is still missing. With 0 and 1 found there, 2 and
  // 99 remain; with all four found, none do. Place 0 appears in both rows because `order` places
  // it first in any case.
  it.each([
    { made: [0, 1, 2, 99], orders: [0] },
    { made: [0, 1], orders: [0, 2, 99] },
  ])('a service that has made $made by itself knows no group, and $orders are ordered', async (row) => {
    made = row.made
    answers['Video.groupTaskClaim'] = 'refused'
    expect(placesOf(await order({ mode: 'upload', photo: ['me.png'] }), ['me.png'])).toEqual(row.orders)
  })

  it('the user hears how many pictures the points did not cover', async () => {
    paidPictures = 2
    await order({ mode: 'upload', photo: ['me.png'] })
    // A series of three has four pictures with its cover. Two are paid, so two are reported.
    expect(toast.mock.lastCall).toMatchObject([{ title: '积分不足，过程图还有 2 张没有生成' }])
  })

  it('a first picture that fails leaves the others without one to follow', async () => {
    answers['Video.Query'] = { status: 'failed' }
    answers['Video.groupTaskClaim'] = 'refused'
    // There is no picture to refer to, so the rest go out without images. Place 0 stands once: the
    // failed picture is not ordered again.
    expect(placesOf(await order({}), [])).toEqual([0, 1, 2, 99])
  })

  it('pictures on their way when their user signs out are marked as theirs', async () => {
    const photo = { mode: 'upload', photo: ['me.png'] }
    const sent = await order(photo, undefined, () => useUserStore().clearUserInfo())
    expect(marked(sent)).toEqual(['0', '1', '2', '99'])
    const marks = sentRequests().filter(({ url }) => url.includes('groupTaskMark'))
    // The token must be the one the series began with, as the store is already empty when these
    // marks are sent.
    expect(marks.every(({ url }) => url.includes('token=anna'))).toBe(true)
  })

  // Deletion is noticed in two ways: `endSeries` is called while the first picture is still in
  // progress, or the service no longer knows its task.
  it.each([
    { where: 'on this phone', query: { status: 'processing' }, isHere: true },
    { where: 'elsewhere', query: 'gone', isHere: false },
  ])('a series that is deleted $where ends, and the service hears of it', async ({ query, isHere }) => {
    answers['Video.Query'] = query
    const sent = await order({}, () => {
      const { group_id } = sentRequests().find(({ url }) => url.includes('groupTaskInit'))!.data as Fields
      if (isHere) endSeries(group_id, 3)
    })
    expect(sent.filter(({ method }) => method === 'Create')).toHaveLength(1)
    // First comes the mark of the ordered picture, then a single one naming every place, so
    // nothing is left open for another run.
    expect(marked(sent)).toEqual(['0', '0,1,2,99'])
  })

  it('nothing is ordered for whoever signs in next', async () => {
    answers['Video.Query'] = { status: 'success', result_url: 'first.png' }
    const sent = await order({}, () => useUserStore().setToken('ben'))
    // The finished first picture would normally release the others. With another user signed in
    // they would be paid from the wrong balance, so neither they nor the note may follow.
    expect(sent.filter(({ method }) => method === 'Create')).toHaveLength(1)
    expect(sent.some(({ method }) => method === 'GenerateGroupNote')).toBe(false)
  })
})
