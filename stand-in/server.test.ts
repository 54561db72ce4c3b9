// @vitest-environment node
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { connect } from 'node:net'
import { BufferSource, Input, MP4 } from 'mediabunny'
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest'
import { startService } from './server'
import { dateText } from './service'

/**
 * One service answers all the tests. They stay apart because each makes users of its own, so no
 * test may rely on what another has left behind.
 */
let service: Awaited<ReturnType<typeof startService>>
beforeAll(async () => {
  // Port 0 lets the system choose a free one; the tests take the real address from service.url.
  service = await startService({ port: 0 })
})
afterAll(() => service.close())

const post = (body: unknown) => ({
  method: 'POST',
  headers: { 'content-type': 'application/json' },
  body: JSON.stringify(body),
})

/** A user with an account and orders of their own. */
async function newUser(given: object = {}) {
  const cookie = `stand-in-client=${randomUUID()}`
  const send = async (command: string, data: object) => {
    // The headers are taken out so that the cookie can be added without losing the content type.
    const { headers, ...request } = post(data)
    const reply = await fetch(`${service.url}/stand-in/${command}`, {
      ...request,
      headers: { ...headers, cookie },
    })
    return reply.json()
  }
  // This has to come first, since the token goes into every address below. Fields that are not
  // given keep their defaults; an account begins with 100 points, on which many of the sums below
  // rest.
  const { token } = await send('account', given)
  // The token is appended last, so a method may bring parameters along, as in
  // 'Video.Query&task_id=7'.
  const address = (method: string) => `${service.url}/?s=App.${method}&token=${token}`
  // With a body it is a POST, without one a plain GET. The raw reply is returned for tests in
  // which the answer is lost, cut off or no JSON.
  const request = (method: string, body?: unknown) => fetch(address(method), body ? post(body) : undefined)
  return {
    address,
    send,
    request,
    call: async (method: string, body?: unknown) => (await request(method, body)).json(),
    // Asks the control command and not the app, and gets a number, whereas Video.GetBalance
    // answers with text.
    points: async () => (await send('look', {})).points,
    // Carries neither token nor cookie, so the bill alone must tell which order is meant.
    payment: async (action: string, body: object) =>
      (await fetch(`${service.url}/payment/${action}`, post(body))).json(),
  }
}

/** Seconds of a clip. */
async function lengthOf(address: string) {
  // Expects a path within the service. A full address has to be cut down to its path first, or the
  // host would stand there twice.
  const bytes = await (await fetch(service.url + address)).arrayBuffer()
  return new Input({ source: new BufferSource(bytes), formats: [MP4] }).computeDuration()
}

/**
 * Costs 10 points by the price table, the step in which the balances below fall.
 */
const picture = { prompt: '海边的猫', type: 'image', project: 'banana', model: 'banana2' }

describe('points', () => {
  // 25 points pay for two pictures and leave 5, which the refused third one does not touch. The
  // lower-case name in between shows that the case of a method does not matter.
  it('fall with each job until they no longer suffice', async () => {
    const { call } = await newUser({ points: 25 })
    expect((await call('Video.Create', picture)).ret).toBe(200)
    expect((await call('video.create', picture)).ret).toBe(200)
    expect(await call('Video.Create', picture)).toMatchObject({ ret: 402, msg: '积分不足' })
    expect((await call('Video.GetBalance')).data.balance).toBe('5')
  })

  it('come back once when a job fails, also when its work was deleted', async () => {
    const { call, send, points } = await newUser({ points: 30 })
    // The words 生成失败 in a prompt make a job fail. Many tests below order a failure in this way.
    const { data } = await call('Video.Create', { ...picture, prompt: '生成失败' })
    await call('Video.Create', { ...picture, prompt: '生成失败' })
    const { list } = (await call('Video.History')).data
    await call('Video.DeleteHistory', { id: list[0].id })
    // Both jobs are paid and neither has failed yet, so 10 of 30 points are left. The work has to
    // be deleted before the clock is sped up, or its refund would already be there.
    expect(await points()).toBe(10)

    // With this factor a real millisecond counts as almost 17 minutes for this client. Tests speed
    // up its clock instead of waiting, and then poll until the state has changed.
    await send('speed', { factor: 1e6 })
    await expect
      .poll(async () => (await call(`Video.Query&task_id=${data.task_id}`)).data.status)
      .toBe('failed')
    // Exactly 30: a refund that was booked twice would give 40, and one lost with the deleted work
    // would give 20.
    expect(await points()).toBe(30)
  })
})

describe('films', () => {
  // Each shot lasts 5 seconds, at 6 points a second for 720P. A shot therefore costs 30 points,
  // the unit of the sums in both tests.
  const board = (...prompts: string[]) => ({
    shots: JSON.stringify(prompts.map((prompt, i) => ({ shot_no: i + 1, seconds: 5, summary: prompt }))),
    resolution: '720P',
  })

  // The points go from 200 to 190 for the plan and to 130 for two shots, back to 160 when one
  // fails, and to 130 again when it is retried.
  it('a storyboard is filmed: a failed shot gives its points back and is paid again, then the film is joined', async () => {
    const { call, send, points } = await newUser({ points: 200 })
    const { task_id } = (await call('Generate.CreateWorkDraft', { idea: '海边的猫', duration: 15 })).data
    const ask = async () => (await call(`Generate.QueryHotcopyTask&task_id=${task_id}`)).data
    // Asked before the clock is sped up, since the plan must still be without shots here. 15
    // seconds make three of them.
    expect(await ask()).toMatchObject({ plan_total: 3, shots: [] })
    await send('speed', { factor: 1000 })
    await expect.poll(async () => (await ask()).shots).toHaveLength(3)
    // Replaces the three planned shots by two, of which the second is to fail.
    await call('Generate.SaveWorkDraft', { task_id, ...board('海', '湖边，生成失败') })
    expect(await call('Generate.SubmitWorkDraft', { task_id })).toMatchObject({ data: { points_cost: 60 } })
    await expect.poll(async () => (await ask()).film_status).toBe('needs_check')
    expect(await points()).toBe(160)
    // Only the failed shot is made and paid again. Its text still holds the failing words, but the
    // second attempt succeeds.
    await call('Generate.RetryHotcopyShot', { source_task_id: task_id, shot_no: 2 })
    await expect.poll(async () => (await ask()).film_status).toBe('success')
    expect(await points()).toBe(130)
    const { shots, film_url } = await ask()
    expect(shots).toMatchObject([{ summary: '海', status: 'success' }, { status: 'success' }])
    // The film joins two clips of the same length, so it must last twice as long as one.
    expect(await lengthOf(film_url)).toBeCloseTo(2 * (await lengthOf(shots[0].video_url)))
  })

  it('a cancelled film keeps its clips and pays back the rest', async () => {
    const { call, send, points } = await newUser({ points: 200 })
    const { task_id } = (await call('Generate.CreateWorkDraft', { idea: '海', duration: 30 })).data
    const ask = async () => (await call(`Generate.QueryHotcopyFilm&task_id=${task_id}`)).data
    await send('speed', { factor: 1000 })
    // Saving is refused until the storyboard has been written, so the save itself is repeated
    // until it succeeds.
    await expect
      .poll(() => call('Generate.SaveWorkDraft', { task_id, ...board('a', 'b', 'c') }))
      .toMatchObject({ ret: 200 })
    // Slower than before, so that the film can be cancelled after its first clip and before its
    // last.
    await send('speed', { factor: 20 })
    await call('Generate.SubmitWorkDraft', { task_id })
    await expect.poll(async () => (await ask()).shots[0].status).toBe('success')
    await call('Generate.CancelWorkTask', { task_id })
    const film = await ask()
    // How many clips are ready at the cancellation depends on timing. The test counts them and
    // derives the sums from that: one clip leaves 190 - 30 = 160 points.
    const clips = film.shots.filter(({ status }: { status: string }) => status === 'success').length
    expect(film).toMatchObject({ film_status: 'draft', points_cost: clips * 30 })
    expect(await points()).toBe(190 - clips * 30)
  })
})

describe('dramas', () => {
  // Two episodes of 30 seconds give the 12 shots expected below, which is one for every 5 seconds.
  const order = { idea: '雨夜捡到一台失忆的旧机器人', genre: '科幻', episodes: 2, duration_per_episode: 30 }

  it('a script fails once and is told once, then it is there until the drama is dropped', async () => {
    const { call, send } = await newUser()
    const { task_id } = (await call('AiDrama.create', { ...order, idea: `${order.idea}，生成失败` })).data
    // A drama that has only been created is not offered for resuming; this changes once its script
    // has been asked for.
    expect((await call('AiDrama.GetLatestTask')).data).toEqual({ has_task: false })
    const status = async () => (await call(`AiDrama.queryScriptStatus&task_id=${task_id}`)).data
    const latest = async () => (await call('AiDrama.GetLatestTask')).data

    await call('AiDrama.generateScript', { task_id })
    expect(await status()).toMatchObject({ status: 'pending' })
    await send('speed', { factor: 1000 })
    // Reading the notice uses it up. The poll that sees it true is the one time it is told, and
    // the next request must find it false.
    await expect.poll(latest).toMatchObject({ failed_notice: true, generated_notice: false })
    expect(await latest()).toMatchObject({ failed_notice: false, current_step: 'script_failed' })

    // The same order succeeds at the second attempt, so a failure does not stick to the drama.
    await call('AiDrama.generateScript', { task_id })
    await expect.poll(status).toMatchObject({ status: 'script_generated' })
    // The poll above asked for the script status, which leaves the notice alone. No progress has
    // been saved yet, hence the null.
    expect(await latest()).toMatchObject({ generated_notice: true, data: null })
    const { script } = (await call(`AiDrama.getGeneratedScript&task_id=${task_id}`)).data
    expect(script.episodes).toHaveLength(2)
    expect(script.shots).toHaveLength(12)

    // Holds fields of the client's own, such as _originalIdx. They must come back unchanged,
    // though they are sent as text and returned as an object.
    const data = {
      title: script.title,
      idea: '原来的创意',
      script_result: JSON.stringify(script),
      shots: [{ _originalIdx: 3 }],
    }
    await call('AiDrama.SaveProgress', {
      task_id,
      step: 1,
      status: 'photos_generated',
      data: JSON.stringify(data),
    })
    expect(await latest()).toMatchObject({ task_id, step: 1, current_step: 'photos_generated', data })
    expect((await call('AiDrama.GetList')).data.list).toMatchObject([{ id: task_id, title: script.title }])

    // A script that was written meanwhile outlives a save that does not know it.
    await call('AiDrama.generateScript', { task_id })
    await expect.poll(status).toMatchObject({ status: 'script_generated' })
    // This save still carries the old script and names no status. The new title below shows that
    // it did not overwrite the newer script.
    await call('AiDrama.SaveProgress', { task_id, step: 1, data: JSON.stringify(data) })
    const again = (await call(`AiDrama.getGeneratedScript&task_id=${task_id}`)).data.script
    expect(again.title).not.toBe(script.title)
    await call('AiDrama.AbandonTask', { task_id })
    expect(await latest()).toEqual({ has_task: false })
  })

  it('pictures are made elsewhere, whose addresses end, and only kept ones last', async () => {
    const { call, send } = await newUser()
    // Wraps a request to another service: method, path and a body as text go in, and the status
    // and data of that service come back inside the answer.
    const relay = async (method: string, path: string, body: object = {}) =>
      (await call('Bailian.Proxy', { method, path: `/api/v1/${path}`, body: JSON.stringify(body) })).data
    const draw = (prompt: string) =>
      relay('POST', 'services/aigc/text2image/image-synthesis', { input: { prompt } })
    expect(await draw('角色名：小满，血腥')).toMatchObject({ http_code: 400 })
    // The words 限流 bring one refusal for too many requests. The same prompt passes when it is sent
    // again.
    expect(await draw('角色名：小满，限流')).toMatchObject({ http_code: 429 })
    expect(await draw('角色名：小满，限流')).toMatchObject({ http_code: 200 })

    const { task_id } = (await draw('场景背景图：雪山湖。')).data.output
    const state = async () => (await relay('GET', `tasks/${task_id}`)).data.output
    expect(await state()).toMatchObject({ task_status: 'PENDING' })
    await send('speed', { factor: 100 })
    await expect.poll(state).toMatchObject({ task_status: 'SUCCEEDED' })
    const photo_url = (await state()).results[0].url
    // Asks for a lasting copy of the picture. It is called once while the address is good and then
    // until the address has ended.
    const keep = async () => (await call('AiDrama.uploadLocationPhoto', { photo_url })).data
    const { oss_url } = await keep()
    expect((await fetch(oss_url)).headers.get('content-type')).toBe('image/webp')
    // Moves the clock far beyond the life of the picture's address. The refusal comes inside the
    // data of an answer.
    await send('speed', { factor: 1e6 })
    await expect.poll(keep).toMatchObject({ ret: 400 })
  })

  it('clips are made singly and in a queue, a failed one is refunded, and a film of them plays in the works', async () => {
    const { call, send, points } = await newUser({ points: 200 })
    const { task_id } = (await call('AiDrama.SaveProgress', { step: 2, data: '{"title":"湖"}' })).data
    // Paid in advance by the second of film. No model is named, and the sums below come to 3
    // points a second.
    const pay = (amount: number) => call('AiDrama.deductPoints', { task_id, type: 'shot', amount })
    const latest = async () => (await call('AiDrama.GetLatestTask')).data

    await pay(5)
    // The failing words stand in the part about the shot before. The clip succeeds all the same,
    // so only its own part of the prompt decides.
    const prompt = '[Image 1] 小满走到湖边\n【前置画面】上一镜：生成失败'
    const single = { task_id: (await call('AiDrama.createVideoTask', { prompt, duration: 5 })).data.task_id }
    await pay(9)
    // The indexes are out of order on purpose: the results must keep the order of the queue.
    // Together the two shots last the 9 seconds just paid.
    const shots = [
      { index: 7, description: '雨夜霓虹街', duration: 4 },
      { index: 2, description: '海边，生成失败', duration: 5 },
    ]
    await call('AiDrama.startShotsGeneration', { task_id, shots: JSON.stringify(shots) })
    // 5 and 9 seconds are paid, 42 points in all. The failed shot of 5 seconds later brings 15
    // back, which leaves 9 seconds, or 27 points, paid.
    expect(await points()).toBe(200 - 14 * 3)
    await send('speed', { factor: 100 })
    const progress = async () => (await call(`AiDrama.getShotsProgress&task_id=${task_id}`)).data
    await expect.poll(progress).toMatchObject({ status: 'completed', completed: 1, failed: 1 })
    expect(await points()).toBe(200 - 9 * 3)

    const { shot_results } = await progress()
    expect(shot_results).toMatchObject([
      { index: 7, status: 'completed' },
      { index: 2, status: 'failed' },
    ])
    const clip = (await call('AiDrama.queryVideoTask', single)).data
    expect(clip).toMatchObject({ status: 'completed' })
    const { oss_url } = (await call('AiDrama.UploadShotVideo', { task_id, ...clip })).data
    const film = { task_id, video_urls: JSON.stringify([oss_url, shot_results[0].videoUrl]) }
    // Back to the normal pace, so that the film is still being joined when the next request asks
    // for the latest drama.
    await send('speed', { factor: 1 })
    await call('AiDrama.ComposeVideo', { ...film, shots: '[{"description":"拼接失败"}]' })
    // A drama whose film is being joined is not offered for resuming. When the joining fails, it
    // is offered again.
    expect(await latest()).toEqual({ has_task: false })
    await send('speed', { factor: 100 })
    await expect.poll(latest).toMatchObject({ task_id })

    await call('AiDrama.ComposeVideo', film)
    // A late save must not bring the drama back as unfinished; it only gives the work its title.
    await call('AiDrama.SaveProgress', { task_id, step: 3, data: '{"title":"湖"}' })
    const works = async () => (await call('AiDrama.GetList')).data.list
    await expect.poll(works).toMatchObject([{ id: task_id, title: '湖', composite: { status: 'success' } }])
    expect(await latest()).toEqual({ has_task: false })
    const [work] = await works()
    expect(await lengthOf(work.composite.result_url)).toBeCloseTo(
      2 * (await lengthOf(new URL(oss_url).pathname)),
    )
  })

  it('jobs cost what the service says, and give it back once', async () => {
    const { call, points } = await newUser({ points: 40 })
    // Task 0 makes a new drama, whose id the answer tells.
    const { task_id } = (await call('AiDrama.SaveProgress', { task_id: 0, step: 0, data: '{}' })).data
    // The total of 1 point is only the client's claim. The answers below show what is really
    // charged.
    const pay = (job: object) => call('AiDrama.deductPoints', { task_id, total_points: 1, ...job })
    // 5 seconds at 6 points make 30 of the 40 points. The photo takes the remaining 10, so the
    // scene after it is refused.
    const shot = await pay({ type: 'shot', amount: 5, model: 'vidu-q3-pro', resolution: '720P' })
    expect(shot.data).toMatchObject({ points: 30, balance_after: 10 })
    expect((await pay({ type: 'photo', amount: 1 })).data).toMatchObject({ points: 10 })
    expect(await pay({ type: 'scene', amount: 1 })).toMatchObject({ ret: 402 })
    const { deduct_id } = shot.data
    // The refund is asked for after the drama was dropped, and twice under the same id. It must
    // arrive just once, while the photo stays paid.
    await call('AiDrama.AbandonTask', { task_id })
    await call('AiDrama.refundPoints', { task_id, deduct_id })
    await call('AiDrama.refundPoints', { task_id, deduct_id })
    expect(await points()).toBe(30)
  })
})

describe('comics', () => {
  // 60 characters, which as a narration lie well within one minute.
  const story = '她在婚礼前夜醒来，发现自己回到了三年前。'.repeat(3)
  const order = {
    mode: 'comic',
    story_text: story,
    style: '仙侠古风',
    scene_count: 40,
    voice_id: 'voice_tweet_8',
    ratio: '9:16',
    bgm: 'none',
    material_ids: '',
  }
  // Speeds the clock up, waits for the newest comic and returns it. The user must have ordered one
  // before.
  const finished = async ({ call, send }: Awaited<ReturnType<typeof newUser>>) => {
    await send('speed', { factor: 1e6 })
    const newest = async () => (await call('AiComic.History')).data.list[0]
    await expect.poll(async () => (await newest()).status).toBe('completed')
    return newest()
  }

  it('cost a point for each picture, and the film shows the chosen style', async () => {
    const user = await newUser({ points: 100 })
    const { list } = (await user.call('Tenant.GetPointsConfig&project_code=comic')).data
    expect(list[0].options).toContainEqual({ option_key: 'step', option_value: 'image', points_cost: '1' })
    // The cost in the request is ignored: 40 scenes at 1 point each leave 60 of the 100 points.
    expect((await user.call('AiComic.Create', { ...order, cost: 1 })).ret).toBe(200)
    expect(await user.points()).toBe(60)
    const film = await finished(user)
    expect(film.result_url).toContain('xianxia')
    expect(await lengthOf(film.result_url)).toBeGreaterThan(1)
  })

  // A minute holds 240 characters, and each started minute costs 10 points. One character more
  // begins the second minute and doubles the price.
  it.each([
    { when: 'a minute', length: 240, cost: 10 },
    { when: 'a little more', length: 241, cost: 20 },
  ])('cost $cost points for a narration of $when', async ({ length, cost }) => {
    const { call, points } = await newUser({ points: 100 })
    const story_text = '海'.repeat(length)
    await call('AiComic.Create', { ...order, mode: 'mix', story_text, material_ids: '1' })
    expect(await points()).toBe(100 - cost)
  })

  it('offer music that plays, and pictures of the styles', async () => {
    const { call } = await newUser()
    const { bgm_list } = (await call('AiComic.getBgmList', {})).data
    const files = bgm_list.map(({ url }: { url: string }) => [url, 'audio/mpeg'])
    // Without this check an empty list would pass, since the loop would then test nothing but the
    // picture.
    expect(files).not.toHaveLength(0)
    for (const [address, type] of [
      ...files,
      [`${service.url}/static/uni/comic-styles/suspense.png`, 'image/png'],
    ])
      expect((await fetch(address)).headers.get('content-type')).toBe(type)
  })

  it('show a clip of the user, until it is deleted', async () => {
    const user = await newUser()
    const { address, call, points } = user
    const body = new FormData()
    body.append('file', new File(['clip'], '海边.mp4'))
    // Sent without the helper for JSON: fetch itself has to set the content type of a form, with
    // the boundary between its parts.
    const { data } = await (await fetch(address('Asset.Upload'), { method: 'POST', body })).json()
    const saved = (await call('AiComic.saveMaterial', { video_url: data.file_url, source: 2 })).data
    expect((await call('AiComic.getMyMaterials&page=1&size=50')).data.list).toEqual([saved])

    const narration = { ...order, mode: 'mix', material_ids: String(saved.id) }
    await call('AiComic.Create', narration)
    // A mixed narration made with the user's only clip shows that very clip.
    expect((await finished(user)).result_url).toBe(data.file_url)
    await call('AiComic.deleteMaterial', { id: saved.id })
    expect((await call('AiComic.Create', narration)).msg).toBe('视频素材不存在或已删除')
    // Only the first narration was charged, at 10 points. The one with the deleted clip was
    // refused before it cost anything.
    expect(await points()).toBe(90)
  })
})

describe('marketing', () => {
  it('a copy text is as long as asked and counts for the day; a failed one and a polished script cost nothing', async () => {
    const { call, send, points } = await newUser({ points: 20 })
    await send('speed', { factor: 1000 })
    const write = async (prompt: string) => (await call('Copywriting.Generate', { prompt })).data
    // The length asked for stands within the wishes in brackets, and the text must keep to it.
    const wishes = '（补充要求：文案风格：幽默；篇幅：约400-500字（对应2分钟左右的视频））'
    expect((await write('生成失败')).code).toBe(500)
    expect((await write('原文案：\n今天上新\n\n请直接输出')).data.content).toContain('今天上新')
    // The failed text and the polished one left no row in the ledger, by which the task counts, so
    // its reward is not due yet.
    expect((await call('Signin.ClaimTaskReward', { task_code: 'copywriting' })).ret).toBe(400)
    expect(await points()).toBe(20)

    const { content } = (await write(`云端恋人\n\n${wishes}`)).data
    expect(content).toContain('云端恋人')
    expect(content.length).toBeGreaterThanOrEqual(400)
    expect(content.length).toBeLessThanOrEqual(500)
    // Checked before the reward is claimed, which would add its own 5 points to the 18.
    expect(await points()).toBe(18)
    expect((await call('Signin.ClaimTaskReward', { task_code: 'copywriting' })).ret).toBe(200)
  })

  it('a GEO report whose answer was lost is in the history; a failed one gives its points back', async () => {
    const { call, request, send, points } = await newUser({ points: 20 })
    await send('speed', { factor: 1000 })
    const order = { mode: 'generate', brand_name: '清晨咖啡', keywords: '精品咖啡', length: 'medium' }
    // The request is carried out and only its answer is dropped. The client sees a failed
    // connection, though the report is written and paid.
    await send('order', { method: 'GEO.SubmitTask', drop: 'answer' })
    await expect(request('GEO.SubmitTask', order)).rejects.toThrow()
    expect((await call('GEO.SubmitTask', { ...order, extra_note: '生成失败' })).data.ret).toBe(500)
    // A medium report costs 5 points. The lost one stays paid, the failed one has been paid back.
    expect(await points()).toBe(15)

    const { list } = (await call('GEO.GetTaskList&page=1&limit=10')).data
    // The newest comes first, so the report whose answer was lost is the second.
    expect(list).toMatchObject([{ status: 'failed' }, { status: 'completed', brand_name: '清晨咖啡' }])
    const { data } = (await call(`GEO.GetTaskDetail&task_id=${list[1].id}`)).data
    expect(data.result).toContain('精品咖啡')
  })

  it('a failed video passes through its states once more, for its price', async () => {
    const { call, send, points } = await newUser({ points: 30 })
    const order = { product_name: '咖啡杯，生成失败', product_img_url: '/uploads/sample/coffee.webp' }
    const { id } = (await call('MarketingMaster.SubmitTask', order)).data
    const ask = async () => (await call(`MarketingMaster.QueryTask&task_id=${id}`)).data
    const retry = () => call('MarketingMaster.RetryTask', { task_id: id })
    // Refused, since the first attempt has not failed yet.
    expect((await retry()).ret).toBe(400)
    await send('speed', { factor: 1000 })
    await expect.poll(ask).toMatchObject({ status: 'failed', video_url: '' })
    expect(await points()).toBe(30)

    // At the normal pace the new attempt is still pending when it is looked at, and a second retry
    // meanwhile must be refused.
    await send('speed', { factor: 1 })
    expect((await retry()).data).toMatchObject({ id, status: 'pending', error_msg: '' })
    expect((await retry()).ret).toBe(400)
    await send('speed', { factor: 1000 })
    await expect.poll(ask).toMatchObject({ status: 'completed' })
    // The first attempt was paid back, so of 30 points only the 10 of the successful one are gone.
    expect(await points()).toBe(20)
    const { list } = (await call('Video.History&type=video')).data
    expect(list).toMatchObject([{ id, status: 'success', result_url: (await ask()).video_url }])
  })

  it('the service makes and charges what a series leaves unmarked, but nothing when its first picture was refused', async () => {
    const { call, send, points } = await newUser({ points: 100 })
    const base = { model: 'gpt-image-2', type: 'image', project: 'slim_process', total_count: 3 }
    // Announces a series with all its prompts and a cover, so the service can make what the client
    // never gets to.
    const begin = (group_id: string) => {
      const texts = { prompts: ['a', 'b', 'c'], stage_names: ['a', 'b', 'c'], cover_prompt: '封面' }
      return call('Video.groupTaskInit', { group_id, base_params: JSON.stringify({ ...base, ...texts }) })
    }
    // One picture made by the client itself, tied to the series by the id of the group and its
    // index there.
    const draw = (group_id: string, batch_index: number, prompt = '当前阶段：初始。') =>
      call('Video.Create', { ...base, prompt, images: [], group_id, batch_index })
    await begin('refused')
    // The refused first picture ends its series: nothing of it may be made or charged later.
    expect((await draw('refused', 0, '违禁')).ret).toBe(2002)
    await begin('kept')
    await draw('kept', 0)
    await call('Video.groupTaskMark', { group_id: 'kept', indexes: '0' })
    const claim = async () => (await call('Video.groupTaskClaim', { group_id: 'kept' })).data.data.indexes
    // With index 0 marked, three indexes remain. Claiming hands them out once, so a second claim
    // gets none.
    expect([await claim(), await claim()]).toEqual([[1, 2, 99], []])
    // Its mark is lost, so it is made twice.
    await draw('kept', 1)
    // The client has drawn two pictures, 20 points in all. What was claimed is not charged yet.
    expect(await points()).toBe(80)

    await send('speed', { factor: 1e6 })
    // Three more pictures at 10 points each, made by the service once the clock has moved on.
    await expect.poll(points).toBe(50)
    const { list } = (await call('Video.History')).data
    const orders = list.map((work: { request_params: string }) => JSON.parse(work.request_params))
    // The newest first. Index 1 appears twice, once from the client and once from the service.
    expect(orders.map((order: { batch_index: number }) => order.batch_index)).toEqual([99, 2, 1, 1, 0])
    expect(orders.at(-1).meta.hashtags).toHaveLength(3)
  })

  // 10 seconds are ordered each time. The unmeasured action costs 40 points for them, or 4 a
  // second; 24 and 20 points then answer to 6 and 5 seconds.
  it.each([
    ['an action by its own length', { action_id: 301 }, 24],
    ['an action that nobody has measured as ordered', { action_id: 303 }, 40],
    ['a clip of their own by its file', { action_video_url: '/uploads/sample/dance-panda.mp4' }, 20],
  ])('a fashion video charges %s', async (_, action, cost) => {
    const { call, points } = await newUser({ points: 50 })
    const order = { model_id: 101, scene_id: 201, ref_images: '["/a.webp"]', duration: 10, points_cost: 1 }
    const make = () => call('Template.generate', { ...order, action_prompt: '转圈', ...action })
    // The 0 lies within the data and means that the order was taken.
    expect((await make()).data.ret).toBe(0)
    expect(await points()).toBe(50 - cost)
  })
})

describe('rewards', () => {
  it('grow from day to day, and begin anew after a missed one', async () => {
    const yesterday = dateText(Date.now() - 86_400_000).slice(0, 10)
    // A streak of 6 ending on the given day, so the next sign-in can be the seventh, which earns
    // the most.
    const rewards = (day: string) => ({ signin: { day, streak: 6, points: 15 }, claimed: [] })
    const faithful = await newUser({ rewards: rewards(yesterday) })
    expect(await faithful.call('Signin.DoSignin')).toMatchObject({ data: { streak: 7, reward_points: 50 } })
    expect((await faithful.call('Signin.DoSignin')).ret).toBe(400)
    // The 100 points of a new account and 50 for the seventh day. The refused second sign-in adds
    // nothing.
    expect(await faithful.points()).toBe(150)

    const other = await newUser({ rewards: rewards('2026-01-01') })
    // The stored streak is still 6, but its day is neither today nor yesterday, so it counts as
    // broken even before the next sign-in.
    expect((await other.call('Signin.GetSigninStatus')).data.streak).toBe(0)
    expect(await other.call('Signin.DoSignin')).toMatchObject({ data: { streak: 1, reward_points: 5 } })
  })

  it('come once for a task, when it is done', async () => {
    const { call, send, points } = await newUser({ points: 100 })
    const claim = () => call('Signin.ClaimTaskReward', { task_code: 'image_gen' })
    // Three pictures are what the task asks for. They cost 30 points and are not ready yet, so the
    // first claim comes too early.
    for (let left = 3; left > 0; left--) await call('Video.Create', picture)
    expect((await claim()).msg).toBe('任务尚未完成')
    await send('speed', { factor: 1000 })
    // Each poll is a real claim. The one that succeeds takes the reward, and hence the next must
    // be told that it is gone: 100 - 30 + 10 leaves 80.
    await expect.poll(claim).toMatchObject({ data: { reward_points: 10 } })
    expect((await claim()).msg).toBe('奖励已领取')
    expect(await points()).toBe(80)
  })
})

it('the ledger adds up to the points, with the uses of a day in one row', async () => {
  const { call, points } = await newUser({ points: 50, bills: 'samples' })
  const { list, total } = (await call('Tenant.tenantPointsLog&per_page=100')).data
  const sum = list.reduce((all: number, row: { change_points: number }) => all + row.change_points, 0)
  // The length must equal the total, or the page would not hold the whole ledger and the sum would
  // prove nothing.
  expect([sum, list.length]).toEqual([await points(), total])
  // The sample bills hold 12 chats at 1 point and 3 readings at 2 points on one day. Merged, they
  // are 15 uses for 18 points, of which the readings are 6.
  expect(list).toContainEqual(
    expect.objectContaining({ _merged: true, count: 15, tts_count: 3, tts_points: -6, change_points: -18 }),
  )
})

it('the ledger counts the uses of the toolbox, also the free ones', async () => {
  const { call } = await newUser({ points: 10 })
  for (const tool_id of ['grid9', 'crop']) await call('ToolboxBilling.Charge', { tool_id })
  const { list } = (await call('Tenant.tenantPointsLog')).data
  // One of the two tools is free, yet both are counted. The empty object stands for a further row
  // of whatever content, since the list must have exactly as many rows as given here.
  expect(list).toMatchObject([{ project_code: 'toolbox', _merged: true, count: 2, change_points: -2 }, {}])
})

describe('an order', () => {
  const buyer = async () => {
    const user = await newUser({ points: 0 })
    /** On the payment page of the user's phone. */
    const pay = (bill: object) => user.payment('pay', bill)
    // Type 2 asks for an order of points, other types for a membership. An id is found only under
    // its own kind.
    const statusOf = async (id: number, type = 2) =>
      (await user.call(`TenantPointPackage.GetOrderStatus&id=${id}&type=${type}`)).data.status
    return { ...user, pay, statusOf }
  }

  it('is paid once, and credited once some time later', async () => {
    const { call, send, points, pay, statusOf } = await buyer()
    // A minute on the client's clock lies between payment and credit. That is long enough to see
    // the order paid but still at status 0, without points.
    await send('payments', { creditsAfter: 60_000 })
    const { order_id, pay_data } = (await call('TenantPointPackage.CreateOrder', { id: 3 })).data
    expect((await pay(pay_data)).ret).toBe(200)
    // The payment page refuses a bill whose money has come, though the order itself does not show
    // it yet.
    expect((await pay(pay_data)).msg).toBe('该订单已支付')
    expect([await statusOf(order_id), await points()]).toEqual([0, 0])

    await send('speed', { factor: 1e6 })
    // The status turns to 1 in the same step that grants the points, so the 1400 can be checked
    // right after it.
    await expect.poll(() => statusOf(order_id)).toBe(1)
    expect(await points()).toBe(1400)
  })

  it('of an iPhone is paid by its receipt, which pays no other one', async () => {
    const { call, send, points, pay, statusOf } = await buyer()
    await send('payments', { creditsAfter: 0 })
    const order = async () => (await call('Tenant.BuyPackage', { id: 1, pay_type: 'iap' })).data
    // Two orders of the same product, so that only the use of the charge, and not the product, can
    // tell them apart.
    const [first, second] = [await order(), await order()]
    const { receipt } = (await pay({ order: first.order_id, product: first.product_id })).data
    // Paying gives the phone a receipt. The order stays open until that receipt is handed in.
    expect(await statusOf(first.order_id, 1)).toBe(0)

    const verify = ({ order_id }: { order_id: number }) =>
      call('TenantPointPackage.VerifyIapReceipt', { receipt, order_id })
    // One after the other, as the order matters. The first check ties the charge to its order, a
    // repeat finds it tied to the same one and passes, and the second order finds no free charge.
    const answers = [await verify(first), await verify(first), await verify(second)]
    expect(answers.map(({ ret }) => ret)).toEqual([200, 200, 400])
    expect(await statusOf(first.order_id, 1)).toBe(1)
    // The membership of one month brings 1000 points and 30 creation counts, once, though its
    // receipt was accepted twice.
    expect(await points()).toBe(1000)
    expect((await call('Tenant.Info')).data.user).toMatchObject({ level: 1, productions: 30 })
  })

  it('lapses when nobody pays it', async () => {
    const { call, send, pay, statusOf } = await buyer()
    const { order_id, pay_data } = (await call('TenantPointPackage.CreateOrder', { id: 1 })).data
    // Orders lapse after 30 minutes, which at this pace pass in less than a millisecond.
    await send('speed', { factor: 1e7 })
    await expect.poll(() => statusOf(order_id)).toBe(3)
    expect((await pay(pay_data)).msg).toBe('订单已关闭')
  })
})

// A new account has 100 points. Sound raises kling-3.0 at 1080p to 14 points, so 5 seconds cost
// 70; 12 seconds of seedance-2.5 at 480p cost 72; 12 seconds of the avatar cost 24. The first job
// is filed as an image although its request says video.
it.each([
  {
    job: { model: 'wan2.7-image-pro', type: 'video' },
    points: 99,
    filed: { type: 'image', project_code: 'wanxiang_image' },
  },
  { job: { model: 'sora-2-portrait-8s', project: 'sora2' }, points: 87.5, filed: { type: 'video' } },
  {
    job: { model: 'kling-3.0', project: 'kling_official', size: '1080p', seconds: 5, audio: true },
    points: 30,
    filed: { type: 'video', project_code: 'kling' },
  },
  {
    job: { model: 'kling-image-3.0', project: 'kling_official_image', size: '2k', seconds: 0 },
    points: 88,
    filed: { type: 'image', project_code: 'kling_official_image' },
  },
  {
    job: { model: 'jimeng-2.5', model_code: 'seedance-2.5', project: 'jimeng', size: '480p', seconds: 12 },
    points: 28,
    filed: { type: 'video', project_code: 'jimeng' },
  },
  {
    job: { model: 'kling-avatar-high', project: 'avatar_digital_human', audio_duration: 12 },
    points: 76,
    filed: { type: 'video', project_code: 'avatar_digital_human' },
  },
])('$job.model leaves $points points, whatever its request says', async ({ job, points, filed }) => {
  const { call, points: left } = await newUser()
  // Claims to cost nothing. The service must reckon the price itself.
  await call('Video.Create', { ...job, prompt: '海边的猫', points_cost: 0 })
  expect(await left()).toBe(points)
  expect((await call('Video.History')).data.list).toMatchObject([filed])
})

it('a dance is charged by its real length, and a refusal names the need', async () => {
  const { call, points } = await newUser({ points: 20 })
  // Cost and length are both understated here, and neither may be used.
  const dance = { image_url: 'girl.webp', points_cost: 2, template_duration: 1 }
  // 7.4 seconds at 2.2 points make 16.28, charged as 16, which leaves 4 of 20.
  expect((await call('DigitalHuman.SubmitAnimateAnyone', { ...dance, template_id: 2 })).data).toMatchObject({
    real_duration: 7.4,
    points_cost: 16,
  })
  expect(await points()).toBe(4)
  const sent = { ...dance, video_url: `${service.url}/uploads/sample/dance-panda.mp4` }
  const { data } = await call('DigitalHuman.SubmitAnimateAnyone', sent)
  // The user's own clip needs 11 points, as 5 seconds at 2.2 do. Only 4 are left, and the refusal
  // comes inside the data.
  expect(data).toMatchObject({ ret: 402, msg: '积分不足，约需11积分' })
})

it('a job runs for a while and ends in a picture that can be loaded', async () => {
  const { call, send } = await newUser()
  const { data } = await call('Video.Create', picture)
  const query = async () => (await call(`Video.Query&task_id=${data.task_id}`)).data
  // Must be asked before the clock is sped up, or the job could already be done.
  expect(await query()).toMatchObject({ status: 'pending', progress: 0 })
  await send('speed', { factor: 1e6 })
  await expect.poll(async () => (await query()).status).toBe('success')
  const reply = await fetch(service.url + (await query()).result_url)
  expect(reply.headers.get('content-type')).toBe('image/webp')
})

describe('orders', () => {
  const refusal = { code: 402, text: '积分不足' }
  // The same refusal can come as the answer itself or inside the data of a successful one. The
  // other orders replace the answer, send an error page or cut the connection.
  it.each([
    { order: { refuse: refusal }, first: { ret: 402, msg: '积分不足' } },
    {
      order: { refuse: { ...refusal, inside: true } },
      first: { ret: 200, data: { ret: 402, msg: '积分不足' } },
    },
    { order: { answer: { balance: 'x' } }, first: { ret: 200, data: { balance: 'x' } } },
    { order: { html: true }, first: 502 },
    { order: { drop: true }, first: 'lost' },
  ])('$order holds for one request of its own account', async ({ order, first }) => {
    const [{ send, request }, other] = [await newUser(), await newUser()]
    // Makes one comparable value of each outcome: the parsed answer, the HTTP status of a failed
    // reply, or 'lost' where no reply came.
    const ask = async () => {
      const reply = await request('Video.GetBalance').catch(() => undefined)
      if (!reply) return 'lost'
      return reply.ok ? reply.json() : reply.status
    }
    await send('order', { method: 'video.getbalance', ...order })
    // The other user asks first. If the order held for everybody, it would be used up here and the
    // next check would fail.
    expect((await other.call('Video.GetBalance')).data.balance).toBe('100')
    const answer = await ask()
    if (typeof first === 'object') expect(answer).toMatchObject(first)
    else expect(answer).toBe(first)
    // The order is spent after one request, and the balance shows again.
    expect(await ask()).toMatchObject({ ret: 200, data: { balance: '100' } })
  })

  // Unlike the orders above, these let the method run and spoil only what comes back. The last
  // pattern accepts an answer that begins well but lacks its closing brace.
  it.each([
    { order: { drop: 'answer' }, answer: 'lost' },
    { order: { html: 'answer' }, answer: '<html><body><h1>502 Bad Gateway</h1></body></html>' },
    { order: { half: true }, answer: expect.stringMatching(/^\{"ret":200,.*[^}]$/) },
  ])('$order spoils the answer of a job that was paid for', async ({ order, answer }) => {
    const { send, request, points } = await newUser()
    await send('order', { method: 'Video.Create', ...order })
    const reply = await request('Video.Create', picture).catch(() => undefined)
    // Compared as text, since a page or half an answer cannot be parsed as JSON.
    expect(reply ? await reply.text() : 'lost').toEqual(answer)
    // The picture was made and paid, though the client could not read so.
    expect(await points()).toBe(90)
  })

  it('end the login for good', async () => {
    const { send, call } = await newUser()
    await send('order', { expire: true })
    const expired = { ret: 401, msg: '登录已过期，请重新登录' }
    // Asked twice, because other orders are used up by one request while this one has to last.
    expect(await call('Video.GetBalance')).toMatchObject(expired)
    expect(await call('Video.GetBalance')).toMatchObject(expired)
  })

  it('go only by their own names', async () => {
    // Every plain object inherits a property of this name, so a careless lookup of commands would
    // find something to run.
    const reply = await fetch(`${service.url}/stand-in/constructor`, { method: 'POST', body: '{}' })
    expect(reply.status).toBe(404)
  })

  it('are refused when another site sends them', async () => {
    const headers = { origin: 'http://elsewhere.example' }
    const reply = await fetch(`${service.url}/stand-in/look`, { method: 'POST', headers, body: '{}' })
    expect(reply.status).toBe(403)
  })
})

it.each([
  ['https://localhost', true],
  ['capacitor://localhost', true],
  ['https://elsewhere.example', false],
])('lets pages from %s call it: %s', async (origin, isAdmitted) => {
  const { address } = await newUser()
  // A browser asks with OPTIONS before it sends such a request. Both replies need the header, or
  // the page would not get its answer.
  const [question, answer] = await Promise.all([
    fetch(address('Video.GetBalance'), { method: 'OPTIONS', headers: { origin } }),
    fetch(address('Video.GetBalance'), { headers: { origin } }),
  ])
  const allowed = [question, answer].map(({ headers }) => headers.get('access-control-allow-origin'))
  expect(allowed).toEqual(isAdmitted ? [origin, origin] : [null, null])
  // An absent header is null, which the template turns into text, so the pattern fails to match
  // instead of the test breaking off.
  const isAsked = /content-type.*x-app-platform/.test(
    `${question.headers.get('access-control-allow-headers')}`,
  )
  expect(isAsked).toBe(isAdmitted)
})

it('tells addresses by which its caller can reach it, also behind a server that speaks https', async () => {
  const { address } = await newUser()
  // The whole answer is taken as text, so the address is found in whichever field it stands.
  const link = async (headers?: HeadersInit) => {
    const { data } = await (await fetch(address('Dealer.GetQrcode'), { headers })).json()
    return JSON.stringify(data)
  }
  expect(await link()).toContain(`${service.url}/`)
  // Only the protocol follows the forwarded header; host and port stay those of the request.
  expect(await link({ 'x-forwarded-proto': 'https' })).toContain(service.url.replace('http:', 'https:'))
})

it('signs in with the code that was sent, once', async () => {
  const { send, call } = await newUser()
  const phone = '13900000001'
  await call('Tenant.SendCode', { phone })
  const { codes } = await send('look', {})
  // A wrong code does not use up the right one, which still works in the next call.
  expect((await call('Tenant.Register', { phone, code: '000000' })).msg).toBe('验证码错误')
  const { data } = await call('Tenant.Register', { phone, code: codes[phone] })
  expect(data.user.phone).toBe(phone)
  expect((await call('Tenant.Register', { phone, code: codes[phone] })).ret).toBe(400)
})

describe('a signed upload', () => {
  // One case below sets the clock ahead. It is put back even when an expectation has failed, so
  // that later tests do not run in the future.
  afterEach(() => void vi.useRealTimers())
  // 12 bytes long, on which the ranges below depend.
  const file = new File(['a small film'], 'film.mp4')
  // The change gets the fields between signing and sending and alters the list in place, so each
  // case departs from a valid form in one point.
  async function upload(change: (form: [string, string | File][]) => void = () => {}) {
    const { call } = await newUser()
    const { data } = await call('Asset.GetOssUploadSignature', { filename: 'film.mp4', file_type: 'video' })
    // The cases below reach for the key at index 0 and the policy at index 1, and the file must
    // stay last. New fields belong between these.
    const fields: [string, string | File][] = [
      ['key', data.object_name],
      ['policy', data.policy],
      ['OSSAccessKeyId', data.access_key_id],
      ['signature', data.signature],
      ['success_action_status', '200'],
      ['file', file],
    ]
    change(fields)
    const body = new FormData()
    for (const [name, value] of fields) body.append(name, value)
    return { reply: await fetch(data.upload_url, { method: 'POST', body }), address: data.access_url }
  }

  it('can be played from any place', async () => {
    const { reply, address } = await upload()
    expect(reply.status).toBe(200)
    const part = await fetch(address, { headers: { range: 'bytes=2-6' } })
    // Both ends of a range are included, so 2 to 6 are the five letters of the second word, out of
    // 12 bytes.
    expect([part.status, part.headers.get('content-range')]).toEqual([206, 'bytes 2-6/12'])
    expect(await part.text()).toBe('small')
    expect(await (await fetch(address, { headers: { range: 'bytes=-4' } })).text()).toBe('film')
    // The last byte has the number 11, so a range from 12 on lies outside the file.
    expect((await fetch(address, { headers: { range: 'bytes=12-' } })).status).toBe(416)
  })

  // A well-formed policy that has not run out, but the signature was made for another one.
  const longLived = btoa(JSON.stringify({ expiration: '2999-01-01T00:00:00Z', conditions: [] }))
  it.each([
    {
      when: 'it names another file',
      change: (form) => (form[0]![1] = 'uploads/sample/logo.svg'),
      status: 403,
    },
    { when: 'its policy was changed', change: (form) => (form[1]![1] = longLived), status: 403 },
    {
      when: 'it comes too late',
      // Only the date is faked, so the timers of the network go on. The service runs in this
      // process and therefore sees the later hour too.
      change: () => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 }),
      status: 403,
    },
    { when: 'a field follows the file', change: (form) => form.push(form.shift()!), status: 400 },
  ] satisfies { when: string; change: Parameters<typeof upload>[0]; status: number }[])(
    'is refused when $when',
    async ({ change, status }) => {
      const { reply, address } = await upload(change)
      expect(reply.status).toBe(status)
      // A refused upload must leave nothing behind at the address that was promised for it.
      expect((await fetch(address)).status).toBe(404)
    },
  )
})

describe('stories', () => {
  // Usage 1 pays in points, usage 0 in creation counts.
  const story = { prompt: '小猫出海', aspectRatio: '9:16', duration: 10, roleIds: [], usage: 1 }

  it('cost by model and copies, in points or creation counts, and each copy is a work', async () => {
    const { call, points } = await newUser({ points: 40, productions: 3 })
    const order = { ...story, model_id: 11, quantity: 3 }
    expect((await call('Video.Create', order)).ret).toBe(200)
    // Three copies cost 36 points, 12 each. The 4 that are left do not pay for the same order
    // again.
    expect(await points()).toBe(4)
    expect((await call('Video.Create', order)).ret).toBe(402)
    // Takes all three creation counts, one a copy, so the next order of this kind is refused for
    // want of them.
    expect((await call('Video.Create', { ...order, usage: 0, type: 3 })).ret).toBe(200)
    expect((await call('Video.Create', { ...order, usage: 0 })).msg).toBe('创作次数不足')
    const { list } = (await call('Video.History')).data
    // Each order has become three works. The newest stand first, so those paid by counts come
    // before those paid by points, which have no project code.
    expect(list.map((work: { project_code?: string }) => work.project_code ?? '')).toEqual([
      ...Array(3).fill('short_story'),
      ...Array(3).fill(''),
    ])
  })

  it('cost what the settings say when the creator orders them', async () => {
    const { call, points, send } = await newUser({ points: 100 })
    await call('Generate/generateSora', { ...story, type: 1, video_type: 20, video_model: 'runway' })
    // 20 seconds of this model cost 18.5 points. Once billing by model is turned off, the 10
    // seconds ordered below cost 10.
    expect(await points()).toBe(81.5)
    await send('tenant', { model_billing_enable: 0 })
    await call('Generate/generateSora', { ...story, type: 1, video_type: 10, video_model: 'runway' })
    expect(await points()).toBe(71.5)
  })

  it('form a series, whose episodes get more definition, are joined and continued', async () => {
    const { call, send, points } = await newUser({ works: 'series' })
    const { works } = await send('look', {})
    const { data: last } = await call(`Video.Query&id=${works[0]}`)
    const episodes = async () => (await call(`Video.History&shot_id=${last.shot_id}`)).data
    const told = (await episodes()).map((one: Record<string, number>) => [one.status, one.hd_status])
    // Pairs of status and definition status for each episode. This list runs from the first
    // episode on, while the ids in works begin with the last one.
    expect(told.map(String)).toEqual(['1,2', '1,1', '1,0', '2,0', '1,0', '0,0'])

    await call('Video.Create', { id: works[3] })
    // With six episodes in opposite orders, the work at index 3 is the episode at index 2.
    expect((await episodes())[2].hd_status).toBe(1)
    expect((await call('Video.Create', { id: works[2] })).msg).toBe('作品尚未完成，暂时无法高清')
    // Two ids instead of one ask for a joined film. They are the two oldest works, the first two
    // episodes.
    const { url } = (await call('Video.Create', { id: works.slice(-2) })).data
    expect((await fetch(service.url + url)).status).toBe(200)
    await send('speed', { factor: 1000 })
    // An id together with new content continues the series after that episode.
    const next = { id: works[0], content: '小猫出海', duration: 10 }
    expect((await call('Video.Create', next)).data.prompt).toContain('小猫出海')
    expect(await points()).toBe(92)
  })

  it('are polished, drawn and copied at the prices of the settings', async () => {
    const { call, send, points } = await newUser({ points: 11 })
    await send('speed', { factor: 1000 })
    // What follows the colon is the user's text, and it must survive the polishing with its name
    // and line break.
    const polish = { message: '请用简洁风格优化以下提示词：@小满\n笑了', context: 'polish' }
    expect((await call('Tenant.DeepseekChat', polish)).data.prompt).toContain('@小满\n笑了')
    const script = (await call('Generate/genText', { content: '小猫出海' })).data
    expect(script).toContain('小猫出海')
    expect((await call('Generate/genImage', { prompt: script })).data.image_url).toContain('cat')

    const link = { content: '看看 https://v.douyin.com/a1/' }
    // A link whose video is gone yields an empty list and no error.
    expect(
      (await call('Generate.ParseShortVideo', { content: `${link.content}已删除` })).data.prompt,
    ).toEqual([])
    const found = (await call('Generate.ParseShortVideo', link)).data.prompt
    const video_url = found.find(({ title }: { title: string }) => title === '下载链接').prompt
    const copied = await call('Generate.GenerateVideoPrompt', { video_url, target_duration: 10 })
    expect(copied.data.prompt).toContain('全片10秒')
    // The steps above use up the 11 points exactly, so the same text that was written before is
    // refused now.
    expect(await points()).toBe(0)
    expect((await call('Generate/genText', { content: '小猫出海' })).msg).toBe('积分不足')
  })

  it('name actors, who take a while', async () => {
    const { call, send, points } = await newUser()
    const actors = 'PromptTemplate.GetPublicList'
    const actor = { url: '/clip.mp4', name: '小满', type: 10, start: 2, end: 5 }
    // From second 2 to 6 is four seconds, one too many; the actor ordered next ends at 5 and is
    // accepted.
    expect((await call(actors, { ...actor, end: 6 })).msg).toBe('请选择三秒以内的视频片段')
    const { id } = (await call(actors, actor)).data
    expect((await call(`${actors}&type=1`)).data).toMatchObject([{ id, name: '小满', status: 0 }])
    await send('speed', { factor: 1_000_000 })
    // The clock stands still until the next millisecond.
    await vi.waitFor(async () => expect((await call(`${actors}&type=1`)).data).toMatchObject([{ status: 1 }]))
    // One method does several things by its parameters. A bare id removes the actor, a type lists
    // the user's own, and without either it gives the public prompts.
    await call(actors, { id })
    expect((await call(`${actors}&type=1`)).data).toEqual([])
    expect((await call(actors)).data[0].prompt).toBeTruthy()
    expect((await call(`${actors}&page=1`)).data.total).toBeGreaterThan(20)
    expect(await points()).toBe(95)
  })
})

it('keeps a sent picture among the assets and refuses what it does not know', async () => {
  const { address, call } = await newUser()
  const upload = async (name: string) => {
    const body = new FormData()
    body.append('file', new File(['picture'], name))
    return (await fetch(address('Asset.Upload'), { method: 'POST', body })).json()
  }
  const { data } = await upload('我的 猫.png')
  expect(await (await fetch(data.file_url)).text()).toBe('picture')
  expect((await upload('page.html')).msg).toBe('不支持该文件格式，请更换后重试')
  // The name of the file makes the service refuse its content, with the same code as a forbidden
  // prompt.
  expect((await upload('blocked.png')).ret).toBe(2002)
  // Exactly one asset: neither refused file was kept, and the name has kept its space and its
  // characters.
  expect((await call('Asset.List')).data.list).toMatchObject([
    { file_name: '我的 猫.png', file_type: 'image' },
  ])
})

it('shows a shared work to anybody, by the id of its record or of its task', async () => {
  const { call } = await newUser({ works: 1 })
  const [{ id, task_id }] = (await call('Video.History')).data.list
  for (const name of [id, task_id]) {
    // Sent without a token, as by somebody who has no account.
    const reply = await fetch(`${service.url}/?s=App.Video.Share&id=${name}`)
    expect((await reply.json()).data.list).toMatchObject([{ id }])
  }
})

describe('a stream', () => {
  it('comes in pieces, and an order splits a character over two of them', async () => {
    const { send, request, points } = await newUser()
    await send('order', { method: 'AIAssistant.ChatStream', split: true })
    const reply = await request('AIAssistant.ChatStream', { message: '画一只猫' })
    const chunks: Uint8Array[] = []
    for await (const chunk of reply.body!) chunks.push(chunk)
    // Each piece gets a decoder of its own, so a character cut at the edge shows up as the
    // replacement character.
    const isWhole = (chunk: Uint8Array) => !new TextDecoder().decode(chunk).includes('\ufffd')
    expect(chunks.some((chunk) => !isWhole(chunk))).toBe(true)
    // The bytes are joined before they are decoded, which makes the split character whole again.
    // Decoding piece by piece would spoil it.
    const text = Buffer.concat(chunks).toString()
    expect(text).toContain('"type":"generate"')
    expect(text.trimEnd().endsWith('data: {"type":"done"}')).toBe(true)
    expect(await points()).toBe(99)
  })

  it('tells that the points do not suffice', async () => {
    const { request } = await newUser({ points: 0 })
    const text = await (await request('AIAssistant.ChatStream', { message: '你好' })).text()
    // The stream has begun as a normal reply, so the refusal arrives as an event in it.
    expect(text).toContain('{"type":"error","code":402,"message":"积分不足"}')
  })
})

it('accepts long texts in the address', async () => {
  const { call } = await newUser()
  // 64 KiB is well above the limit that Node sets by default for the head of a request, so the
  // service has to allow more.
  expect((await call(`Video.GetBalance&text=${'a'.repeat(64 * 1024)}`)).ret).toBe(200)
})

it('outlives an odd address', async () => {
  await fetch(`${service.url}//`)
  // A bare socket, because fetch would not send such a target.
  const socket = connect(Number(new URL(service.url).port), '127.0.0.1')
  socket.end('GET *:x HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n')
  // The reply has to be read away, or the socket would not get to its end and close.
  await once(socket.resume(), 'close')
  // What counts is that the service still answers others after both addresses.
  expect((await fetch(`${service.url}/?s=App.Tenant.GetPublicInfo`)).status).toBe(200)
})
