import { createApp, defineComponent, type MaybeRef, nextTick, reactive, ref } from 'vue'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import { localStore } from '@/utils/localStore'
import { joinVersions } from './joinVersions'
import { useDraft } from './useDraft'

interface Board {
  text: string
}
let service: Board
const save = vi.fn<(body: Board) => Promise<unknown>>()
let board: Board
let draft: ReturnType<typeof useDraft<Board, Board>>
let stop: () => void
const read = async () => ({ ...service })

/** A workbench, with the phone's storage as the last one has left it. */
async function openPage(
  name: MaybeRef<string> = 'film',
  options = {},
  ask: () => Promise<Board | undefined> = read,
) {
  board = reactive({ text: '' })
  const Page = defineComponent({
    setup() {
      draft = useDraft<Board, Board>(board, { name, body: ({ text }) => ({ text }), save, ...options })
      return () => null
    },
  })
  pageStack.start({ home: { page: async () => ({ default: Page }) } })
  void pageStack.relaunch('/home')
  const app = createApp(PageStack).use(createPinia())
  app.mount(document.createElement('div'))
  stop = () => app.unmount()
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  await draft.open(ask)
}
const write = async (text: string) => {
  board.text = text
  await nextTick()
}
/** The app ends without another word. */
async function reload() {
  pageStack.setForeground(false)
  stop()
  localStore.clearMemoryCache()
  pageStack.setForeground(true)
}

beforeEach(() => {
  setActivePinia(createPinia())
  localStorage.clear()
  localStore.clearMemoryCache()
  service = { text: '海' }
  save.mockReset().mockImplementation(async (body) => void (service = { ...body }))
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  stop()
  vi.restoreAllMocks()
})

it('is saved soon after a change, and not when nobody has changed it', async () => {
  await openPage()
  await new Promise((resolve) => setTimeout(resolve, 900))
  expect(save).not.toHaveBeenCalled()
  await write('海边')
  await vi.waitFor(() => expect(service.text).toBe('海边'))
})

it('is there again after a reload, also when the service could not be reached', async () => {
  await openPage()
  save.mockRejectedValue(new ApiError('网络中断'))
  await write('海边的猫')
  await reload()
  save.mockImplementation(async (body: Board) => void (service = { ...body }))
  await openPage()
  expect(board.text).toBe('海边的猫')
  await vi.waitFor(() => expect(service.text).toBe('海边的猫'))
})

it('takes over what another phone has written since', async () => {
  await openPage()
  service = { text: '湖' }
  await draft.open(read)
  expect(board.text).toBe('湖')
})

it.each([
  { confirm: true, text: '山' },
  { confirm: false, text: '湖' },
])('asks once when both have gone on: $confirm leaves "$text"', async ({ confirm, text }) => {
  await openPage()
  save.mockRejectedValue(new ApiError('网络中断'))
  await write('山')
  await draft.saveNow().catch(() => undefined)
  service = { text: '湖' }
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm, text: '' })
  await draft.open(read)
  expect(board.text).toBe(text)
  await reload()
  await openPage()
  expect(board.text).toBe(text)
  expect(modal).toHaveBeenCalledOnce()
})

it('asks before a page that lay there for a while saves over what another device has written', async () => {
  await openPage()
  service = { text: '湖' }
  const now = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => now + 60_000)
  vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: false, text: '' })
  await write('海边')
  await vi.waitFor(() => expect(board.text).toBe('湖'))
  await draft.saveNow()
  expect(service.text).toBe('湖')
})

it('a slow save of a page that was left does not hide what the next page writes', async () => {
  await openPage()
  let arrive = () => {}
  save.mockImplementationOnce((body: Board) => {
    return new Promise<void>((resolve) => {
      arrive = () => {
        service = { ...body }
        resolve()
      }
    })
  })
  await write('旧')
  await reload()
  const opened = openPage()
  await new Promise((resolve) => setTimeout(resolve, 50))
  arrive()
  await opened
  await write('新')
  await draft.saveNow()
  expect(service.text).toBe('新')
})

it('without a place at the service it lies on the phone until its film is finished', async () => {
  await openPage('copy', { save: undefined })
  await write('改过')
  await reload()
  await openPage('copy', { save: undefined })
  expect(board.text).toBe('改过')
  draft.end()
  await reload()
  await openPage('copy', { save: undefined })
  expect(board.text).toBe('海')
})

it.each([
  { says: 'takes it over', hears: true, options: { save: undefined } },
  { says: 'does not write over it when it is left', hears: false, options: {} },
])('an older tab in which nobody has written $says', async ({ hears, options }) => {
  save.mockRejectedValue(new ApiError('网络中断'))
  await openPage('film', options)
  await write('山')
  await draft.saveNow().catch(() => undefined)
  const key = 'KEY_BOT_DRAFT_film_'
  const entry = JSON.parse(localStorage.getItem(key)!)
  entry.data.draft.text = '海边的新稿子'
  localStorage.setItem(key, JSON.stringify(entry))
  if (hears) {
    window.dispatchEvent(new StorageEvent('storage', { key }))
    await vi.waitFor(() => expect(board.text).toBe('海边的新稿子'))
  }
  await reload()
  expect(JSON.parse(localStorage.getItem(key)!).data.draft.text).toBe('海边的新稿子')
})

it('asks nobody when the service answers a field otherwise than it was saved, and saves that again', async () => {
  const modal = vi.spyOn(dialogs, 'modal')
  await openPage('film', { echoes: ['text'] })
  await write('热情')
  await draft.saveNow()
  service = { text: '平淡' }
  await draft.open(read)
  expect(board.text).toBe('热情')
  await vi.waitFor(() => expect(service.text).toBe('热情'))
  service = { text: '平淡' }
  await reload()
  await openPage('film', { echoes: ['text'] })
  expect(board.text).toBe('热情')
  expect(modal).not.toHaveBeenCalled()
})

it('takes its place on the phone once it has a name, and leaves what another tab has written', async () => {
  const lies = (name: string) =>
    JSON.parse(localStorage.getItem(`KEY_BOT_DRAFT_${name}_`) ?? '{}').data?.draft.text
  for (const other of ['', '山']) {
    const name = ref('idea')
    await openPage(name, { save: undefined })
    await write('海边')
    await draft.saveNow()
    if (other)
      localStorage.setItem('KEY_BOT_DRAFT_idea_', JSON.stringify({ data: { draft: { text: other } } }))
    name.value = 'film'
    expect([lies('film'), lies('idea')]).toEqual(['海边', other || undefined])
    await reload()
  }
})

it('goes on from the phone when the service does not tell of it, and is saved anew', async () => {
  await openPage()
  await write('海边')
  await draft.saveNow()
  await reload()
  service = { text: '' }
  await openPage('film', {}, async () => undefined)
  expect(board.text).toBe('海边')
  await vi.waitFor(() => expect(service.text).toBe('海边'))
})

it('has what it sent again when another phone has saved at the same moment', async () => {
  const rules = { results: ['text'] }
  const join = (...versions: [Board[], Board, Board]) => joinVersions(...versions, rules)
  await openPage('film', { join })
  await write('山')
  await draft.saveNow()
  service = { text: '海' }
  await draft.open(read)
  expect(board.text).toBe('山')
  await vi.waitFor(() => expect(service.text).toBe('山'))
})
