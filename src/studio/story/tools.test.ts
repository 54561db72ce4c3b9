/*
 * Runs the three sheets that make something for points beside a story: one copies a popular video,
 * one polishes a prompt, one writes a storyboard. Each test serves its answers, opens a sheet on a
 * fresh app, taps and types as a user does, and then checks the requests sent, the dialogs and
 * what was handed to `use`. Opening a sheet again within a test stands for leaving the page or
 * restarting the app: the component's own state is gone, so whatever still shows was kept outside
 * of it. Time is faked, and moves only when a helper or a test advances it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type App, type Component, createApp, h, reactive, ref } from 'vue'
import { modal, refuse, sentMethods, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import CopySheet from './copy-sheet.vue'
import PolishSheet from './polish-sheet.vue'
import StoryboardSheet from './storyboard-sheet.vue'

const page = document.body.appendChild(document.createElement('div'))
const use = vi.fn()
const sheet = ref<{ open(): void }>()
let app: App

/** Opens a sheet on a page of its own. */
async function open(component: Component, props = {}) {
  // The former app has to go first, as both are mounted on the same element. There is none yet at
  // the very first call.
  app?.unmount()
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      // The props are spread inside the render function, so a test that passes a reactive object
      // can change the story while the sheet stays mounted.
      return () => h(component, { ...props, ref: sheet, onUse: use })
    },
  })
  app.mount(page)
  // The ref is filled by mounting, so the sheet cannot be opened any earlier.
  sheet.value!.open()
  await settle()
}
/**
 * Runs timers and promises of the next half second. An answer that is served with a longer delay
 * is still on its way afterwards.
 */
const settle = () => vi.advanceTimersByTimeAsync(500)
/**
 * Takes the first button that contains the text, so a label may carry a price behind it. Where
 * there is no such button, the call throws and the test fails.
 */
async function tap(text: string) {
  ;[...page.querySelectorAll('button')].find(({ textContent }) => textContent!.includes(text))!.click()
  await settle()
}
async function type(text: string) {
  const field = page.querySelector('textarea')!
  field.value = text
  field.dispatchEvent(new Event('input'))
  await settle()
}
const prices = { parse_short_video_point: 2, generate_video_prompt_point: 1, ai_storyboard_point: 1 }
const said = () => toast.mock.lastCall?.[0].title

// The clock is faked before anything is mounted, so that no timer of a sheet runs in real time.
// The prices are those that the buttons know before a tap.
beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().setToken('token')
  useWebConfigStore().setWebConfig(prices)
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

describe('a popular video', () => {
  const parse = 'Generate.ParseShortVideo'
  const write = 'Generate.GenerateVideoPrompt'
  const message = '看看 https://v.douyin.com/a1/ 复制打开'
  const found = { prompt: [{ title: '下载链接', prompt: 'https://site/a.mp4' }] }
  // Requests and methods are two lists in the same order, so the index joins them.
  const sent = (method: string) => sentRequests().filter((_, index) => sentMethods()[index] === method)
  const service = (method: string) =>
    success(method === parse ? found : method === write ? { prompt: '海边日落' } : { code: 200 })

  // The second radio button switches the sheet to entering a link.
  async function enter(link: string) {
    await open(CopySheet)
    page.querySelectorAll<HTMLInputElement>('input[type=radio]')[1]!.click()
    await settle()
    await type(link)
    await tap('立即解析')
  }

  it('becomes a prompt that is paid for once and waits until it is the story', async () => {
    serve(service)
    await enter(message)
    expect(sent(parse).map(({ data }) => data)).toEqual([{ content: message }])
    await tap('立即复刻')
    expect(sent(write).map(({ data }) => data)).toEqual([
      { video_url: 'https://site/a.mp4', target_duration: 15 },
    ])

    // The page was left, or the app has ended.
    await open(CopySheet)
    expect(page.textContent).toContain('海边日落')
    await tap('立即使用')
    expect(use).toHaveBeenCalledExactlyOnceWith({ prompt: '海边日落' })
    // Handing the prompt over does not remove it yet: it still shows beside another story, and
    // goes once the page's story is that very prompt.
    await open(CopySheet, { prompt: '雪山' })
    expect(page.textContent).toContain('海边日落')
    await open(CopySheet, { prompt: '海边日落' })
    expect(page.textContent).not.toContain('海边日落')
    expect(sent(write)).toHaveLength(1)
  })

  it.each([
    { when: 'its sheet is open again', isLate: false },
    { when: 'nobody has opened another one yet', isLate: true },
  ])('is kept when its prompt comes after the page was left and $when', async ({ isLate }) => {
    await enter('https://site/b.mp4')
    // The slow answer is served only now, after the link was taken, so nothing but the writing of
    // the prompt hangs for a minute.
    serve((method) =>
      method === write
        ? new Promise((resolve) => setTimeout(resolve, 60_000, success({ prompt: '雪山' })))
        : service(method),
    )
    await tap('立即复刻')
    // Going back ends the waiting, not the order. The handler that was added last is called, as
    // the system's back key would do.
    const goBack = [...pageStack.top!.hooks.systemBack].at(-1)!
    goBack()
    app.unmount()
    // In the late case the answer arrives while no sheet is mounted; in the other one the sheet is
    // open again and has to show that work is going on.
    if (isLate) await vi.advanceTimersByTimeAsync(60_000)
    await open(CopySheet)
    // Nobody can ask, and pay, once more meanwhile.
    if (!isLate) await tap('生成提示词中')
    expect(page.textContent!.includes('完成后在这里查看')).toBe(!isLate)
    await vi.advanceTimersByTimeAsync(60_000)
    expect(page.textContent).toContain('雪山')
    // The tap on the busy button has sent nothing: the prompt was ordered once.
    expect(sent(write)).toHaveLength(1)
  })

  it.each([
    { link: '一只猫', says: '请输入视频链接' },
    { link: '', says: '请输入视频链接' },
    { link: message, answer: success({ prompt: [] }), says: '未能解析到视频地址' },
    { link: message, answer: refuse(500, '服务繁忙'), says: '服务繁忙' },
  ])('is not found by "$link": "$says"', async ({ link, answer, says }) => {
    serve(answer ?? service)
    await enter(link)
    expect(said()).toBe(says)
    expect(page.querySelector('textarea')!.value).toBe(link)
    // Cases without an answer of their own are turned down before the service is asked; the other
    // two get as far as one request.
    expect(sent(parse)).toHaveLength(answer ? 1 : 0)
  })

  it('that the points do not cover leads to more of them', async () => {
    serve((method) => (method === parse ? refuse(402, '积分不足') : service(method)))
    // The dialog's answer has to be ready before the tap that opens it. Here the user declines.
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await enter(message)
    expect(modal.mock.lastCall![0]).toMatchObject({ title: '积分不足', confirmText: '去充值' })
    expect(page.querySelector('textarea')!.value).toBe(message)
  })

  // The store still holds a price of 2, but refreshing it fails, so the old number may not be
  // relied on and the user is asked. They decline, and nothing is sent.
  it('whose price may have risen unseen is asked about first', async () => {
    serve((method) => (method === 'Tenant.GetPublicInfo' ? refuse(500, '服务器错误') : service(method)))
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await enter(message)
    expect(modal.mock.lastCall![0].content).toContain('查不到本次价格')
    expect(sent(parse)).toHaveLength(0)
  })

  it('by an address of any other site is taken without its message, and costs nothing yet', async () => {
    serve(service)
    await enter('在这里：https://site/c.mp4，很好看')
    // The address is cut out of the sentence, up to the full-width comma, and needs no parsing,
    // which would cost points.
    expect(sent(parse)).toHaveLength(0)
    await tap('立即复刻')
    expect(sent(write)[0]!.data).toMatchObject({ video_url: 'https://site/c.mp4' })
  })
})

it('a prompt that was written better is still there once it was used, with one for another story behind it', async () => {
  serve(success({ reply: '雪山，冷光' }))
  await open(PolishSheet, { prompt: '雪山' })
  await tap('立即优化')
  serve(success({ reply: '海边日落，暖光' }))
  await open(PolishSheet, { prompt: '海边' })
  await tap('立即优化')
  await open(PolishSheet, { prompt: '海边' })
  expect(page.textContent).toContain('海边日落，暖光')
  await tap('使用')
  expect(use).toHaveBeenCalledExactlyOnceWith({ prompt: '海边日落，暖光' })
  await open(PolishSheet, { prompt: '海边' })
  expect(page.textContent).toContain('海边日落，暖光')
  // The second result has pushed the first one back, and each version keeps the story that it was
  // made from.
  await tap('看上一版')
  expect(page.textContent).toContain('雪山，冷光')
  expect(page.textContent).toContain('原文：雪山')
})

describe('points are taken', () => {
  // The slash keeps out the requests for the tenant's settings, which come before an order.
  const methods = () => sentMethods().filter((method) => method.startsWith('Generate/'))
  const told = () => modal.mock.calls.map(([{ title, content }]) => `${title}：${content}`)
  const story = { prompt: '海边的猫', picture: '' }

  it('once when an answer is lost, unless the user says so', async () => {
    serve((method) =>
      method === 'Generate/genText' ? new ShellFailure('request', 'timeout') : success(prices),
    )
    await open(StoryboardSheet, story)
    await tap('生成分镜脚本')
    expect(said()).toBe('网络中断，没有收到结果，但积分可能已扣除')
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    // Also on another page, or after the app has ended.
    await open(StoryboardSheet, story)
    await tap('生成分镜脚本')
    expect(told()).toEqual([expect.stringContaining('可能重复扣费')])
    expect(methods()).toHaveLength(1)
    // The refusal was good for one dialog, so this tap goes through and makes the second request.
    await tap('生成分镜脚本')
    expect(methods()).toHaveLength(2)
  })

  it.each([
    { when: 'they have risen', settings: { ...prices, ai_storyboard_point: 9 }, asks: '需要消耗 9 积分' },
    { when: 'nobody knows how many', settings: undefined, asks: '暂时查不到本次价格' },
  ])('only after a question when $when', async ({ settings, asks }) => {
    // The store was filled before the test. It has to be emptied, and the service has to send no
    // settings either, or a price would be known again.
    if (!settings) useWebConfigStore().clearWebConfig()
    serve((method) => (method === 'Generate/genText' ? success('镜头一') : success(settings)))
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await open(StoryboardSheet, story)
    await tap('生成分镜脚本')
    expect(told()).toEqual([expect.stringContaining(asks)])
    expect(methods()).toEqual([])
  })

  it('for one step by a double tap, also when its answer comes in between', async () => {
    serve((method) => success(method === 'Generate/genText' ? '镜头一' : prices))
    await open(StoryboardSheet, story)
    const main = () => page.querySelector<HTMLButtonElement>('.ui-btn--primary')!
    main().click()
    // The answer is there after 100 ms and the same button now offers the next step, so the second
    // half of a double tap would order a picture. Elsewhere a tap 500 ms later does count.
    await vi.advanceTimersByTimeAsync(100)
    expect(main().textContent).toContain('生成分镜图片')
    main().click()
    await settle()
    expect(methods()).toEqual(['Generate/genText'])
  })
})

describe('a storyboard', () => {
  const answers: Record<string, unknown> = {
    'Generate/genText': '镜头一：海边',
    'Generate/genImage': { image_url: 'https://site/board.webp' },
  }

  it('has a script and a picture, which are used together', async () => {
    serve((method) => success(answers[method]))
    await open(StoryboardSheet, { prompt: '海边的猫', picture: 'https://site/cat.webp' })
    await tap('生成分镜脚本')
    await type('镜头一：湖边')
    await tap('生成分镜图片')
    // The picture is made from the script as the user has changed it, not from the service's
    // answer.
    expect(sentRequests().at(-1)!.data).toEqual({ prompt: '镜头一：湖边', image: 'https://site/cat.webp' })
    // The page was left, or the app has ended.
    await open(StoryboardSheet, { prompt: '', picture: '' })
    await tap('立即使用')
    expect(use).toHaveBeenCalledWith({ prompt: '镜头一：湖边', image: 'https://site/board.webp' })
    await open(StoryboardSheet, { prompt: '山里的狗', picture: '' })
    expect(page.querySelector('textarea')!.value).toBe('山里的狗')
  })

  it('still knows the scene of its script after a reload', async () => {
    serve((method) => success(answers[method]))
    await open(StoryboardSheet, { prompt: '', picture: '' })
    await type('海边的猫')
    await tap('生成分镜脚本')
    await open(StoryboardSheet, { prompt: '', picture: '' })
    await tap('重新生成')
    // The page has no story and the field holds the script by now, so the scene can only come from
    // what was kept with the script.
    expect(sentRequests().at(-1)!.data).toEqual({ content: '海边的猫' })
  })

  it('begins anew for another story, and the last one is not lost', async () => {
    serve((method) => success(answers[method as keyof typeof answers]))
    const story = reactive({ prompt: '海边的猫', picture: '' })
    await open(StoryboardSheet, story)
    await tap('生成分镜脚本')
    await tap('生成分镜图片')
    // The sheet stays mounted here: a changed story alone has to make it begin anew when it is
    // opened again.
    story.prompt = '山里的狗'
    await settle()
    sheet.value!.open()
    await settle()
    expect(page.querySelector('textarea')!.value).toBe('山里的狗')
    expect(page.textContent).toContain('生成分镜脚本')
    await tap('看上一版')
    expect(page.textContent).toContain('场景：海边的猫')
    await tap('立即使用')
    expect(use).toHaveBeenCalledWith({ prompt: '镜头一：海边', image: 'https://site/board.webp' })
  })

  it('gives back the words that its user has written while another script was on its way', async () => {
    serve((method) => success(answers[method as keyof typeof answers]))
    await open(StoryboardSheet, { prompt: '海边的猫', picture: '' })
    await tap('生成分镜脚本')
    serve((method) =>
      method === 'Generate/genText'
        ? new Promise((resolve) => setTimeout(resolve, 5000, success('镜头一：沙滩')))
        : success(prices),
    )
    await tap('重新生成')
    await type('我自己写的镜头')
    // The answer takes 5 seconds, of which tapping and typing have used one, so it arrives within
    // these 6 and replaces the typed text.
    await vi.advanceTimersByTimeAsync(6000)
    expect(page.querySelector('textarea')!.value).toBe('镜头一：沙滩')
    await tap('看上一版')
    expect(page.querySelector('textarea')!.value).toBe('我自己写的镜头')
  })

  it.each<{ lacks: string; answer: typeof answers; says: string }>([
    { lacks: 'a script', answer: { 'Generate/genText': '' }, says: '分镜脚本生成失败，请重试' },
    { lacks: 'an address', answer: { 'Generate/genImage': {} }, says: '分镜图片生成失败，请重试' },
  ])('without $lacks has failed, and nothing can be used', async ({ answer, says }) => {
    serve((method) => success({ ...answers, ...answer }[method]))
    await open(StoryboardSheet, { prompt: '海边的猫', picture: '' })
    await tap('生成分镜脚本')
    // Without a script there is no button for a picture, and tapping it would throw.
    if (!('Generate/genText' in answer)) await tap('生成分镜图片')
    expect(said()).toBe(says)
    expect(page.textContent).not.toContain('立即使用')
  })
})
