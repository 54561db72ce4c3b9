import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp, h, nextTick, ref } from 'vue'
import { refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { device } from '@/shell/device'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { collectFaults } from './faults'
import PromptCard from './prompt-card.vue'

const typed = '海边的猫'
const prompt = ref('')
const paste = ref({})
const card = ref<{ insert(text: string): void }>()
const page = document.body.appendChild(document.createElement('div'))
const polish = { instruction: '优化：\n\n' }
const quick = { prompts: [{ title: '夜景', prompt: '雨后的城市' }] }
let app: App
let fault: ReturnType<typeof collectFaults>

beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().setToken('token')
  prompt.value = typed
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      fault = collectFaults()
      const update = (text: string) => (prompt.value = text)
      const props = { title: '描述', limit: 10, polish, quick, 'onUpdate:modelValue': update }
      return () => h(PromptCard, { ...props, paste: paste.value, ref: card, modelValue: prompt.value })
    },
  })
  app.mount(page)
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

const button = (text: string) =>
  [...page.querySelectorAll('button')].find(({ textContent }) => textContent!.includes(text))
async function tap(text: string) {
  button(text)!.click()
  await vi.advanceTimersByTimeAsync(0)
}
const said = () => toast.mock.lastCall?.[0].title

it('the service writes the prompt better, and the old one can be had back', async () => {
  serve(success({ reply: '海边的橘猫' }))
  await tap('提示词优化')
  expect(sentRequests()[0]!.data).toMatchObject({ message: '优化：\n\n海边的猫', context: 'polish' })
  expect([prompt.value, said()]).toEqual(['海边的橘猫', 'AI润色完成'])
  await tap('恢复原文')
  expect(prompt.value).toBe(typed)
})

it('the page writes templates in place of the typed text, which can be had back once they are read', async () => {
  for (const template of ['雨后的城市', '雪后的城市']) {
    prompt.value = template
    await vi.advanceTimersByTimeAsync(60_000)
  }
  await tap('恢复原文')
  expect(prompt.value).toBe(typed)
  expect(button('恢复原文')).toBeUndefined()
})

it.each([
  { answer: refuse(500, '内容违规'), says: '内容违规' },
  { answer: success({ code: 402, msg: '次数已用完' }), says: '次数已用完' },
  { answer: success({ code: 500 }), says: '优化失败' },
  { answer: success({ reply: ' ' }), says: '优化失败，请重试' },
])('keeps the typed text and says "$says" when nothing better comes', async ({ answer, says }) => {
  serve(answer)
  await tap('提示词优化')
  expect([prompt.value, said()]).toEqual([typed, says])
})

it('an answer that comes after the user went back changes nothing', async () => {
  serve(new Promise((resolve) => setTimeout(resolve, 1000, success({ reply: '海边的橘猫' }))))
  await tap('提示词优化')
  for (const goBack of pageStack.top!.hooks.systemBack) goBack()
  await vi.advanceTimersByTimeAsync(2000)
  expect([prompt.value, said()]).toEqual([typed, '已取消'])
})

it('an emptied text can be had back for three seconds', async () => {
  await tap('清空')
  expect(prompt.value).toBe('')
  await vi.advanceTimersByTimeAsync(2900)
  await tap('点击撤销')
  expect(prompt.value).toBe(typed)

  await tap('清空')
  await vi.advanceTimersByTimeAsync(3000)
  expect(button('点击撤销')).toBeUndefined()
})

it('a template or a better text beyond the limit stops the order until it is shortened', async () => {
  expect(fault()).toBeUndefined()
  serve(success({ reply: '海边的橘猫看着远处的帆船' }))
  await tap('提示词优化')
  expect(page.querySelector('[role=alert]')!.textContent).toContain('超出 2 字')
  expect(fault()).toBe('「描述」超出 2 字，请先删减')
  prompt.value = '海边的橘猫'
  await nextTick()
  expect(page.querySelector('[role=alert]')).toBeNull()
  expect(fault()).toBeUndefined()
})

it('what was typed since is never exchanged for the old text', async () => {
  await tap('清空')
  prompt.value = '狗'
  await nextTick()
  expect(button('撤销')).toBeUndefined()
  expect(button('恢复')).toBeUndefined()
})

it('writes at the cursor, keeps what is selected, and never beyond the limit', async () => {
  const field = page.querySelector('textarea')!
  field.setSelectionRange(0, 2)
  card.value!.insert('(停顿)')
  expect(prompt.value).toBe('海边(停顿)的猫')
  card.value!.insert('(停顿)')
  expect(prompt.value).toBe('海边(停顿)的猫')
  expect(said()).toBe('最多 10 字，请先删减')
})

it.each([
  { copied: ' 狗\n', into: typed, becomes: '海边的猫\n狗' },
  { copied: ' 狗\n', into: '', becomes: '狗' },
  { copied: ' 狗\n', into: typed, replaces: true, becomes: ' 狗\n' },
  { copied: ' ', into: typed, becomes: typed, says: '剪贴板是空的' },
  { copied: undefined, into: typed, becomes: typed, says: '读取剪贴板失败' },
])('"$copied" pasted into "$into" gives "$becomes"', async ({ copied, into, replaces, becomes, says }) => {
  vi.spyOn(device, 'copiedText').mockImplementation(async () => copied ?? Promise.reject(new Error()))
  prompt.value = into
  paste.value = { replaces }
  await nextTick()
  await tap('粘贴')
  expect([prompt.value, said()]).toEqual([becomes, says])
})
