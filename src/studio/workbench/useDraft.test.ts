/*
 * Drives a draft on a mounted page against a service that is only a variable, and checks what is
 * left on the board, on the phone and at the service. `openPage` puts a new board, draft and
 * `stop` into variables that all helpers share, so it has to run before `write` or `reload`.
 * `reload` unmounts the page and empties the memory cache, and the next `openPage` has to find its
 * text in storage or at the service. Other phones are played by setting `service.prompts`, other
 * tabs by writing to `localStorage`.
 */
import { createApp, defineComponent, type MaybeRef, nextTick, reactive, ref } from 'vue'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { buildWorkDraft, emptyBoard, joinBoards, readBoard } from '@/pages/video/workbench/storyboard'
import { ApiError } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { asking } from './asking'
import { useDraft } from './useDraft'

type Body = ReturnType<typeof buildWorkDraft>
/** The film as the service has it: what its shots show, and how it is spoken. */
let service: { prompts: string[]; tone: string }
/**
 * The shots arrive as JSON text, and only their prompts are kept. Whatever else a shot holds can't
 * be checked by way of the service.
 */
const take = async ({ shots, tone }: Body) => {
  service = { prompts: (JSON.parse(shots) as { prompt: string }[]).map(({ prompt }) => prompt), tone }
}
const save = vi.fn<(body: Body) => Promise<unknown>>()
const read = async () =>
  readBoard({ shots: service.prompts.map((prompt) => ({ prompt })), film_tone: service.tone })

/** What the workbenches pass: that of a film of one's own, and that of a copied one. */
const shared = { save, mayBeSaved: () => true, join: joinBoards, echoes: ['tone' as const] }
/**
 * The explicit undefined matters: `openPage` spreads the options after its own `shared`, so this
 * replaces it, while a missing key would leave it in place.
 */
const copied = { shared: undefined }

let board: ReturnType<typeof emptyBoard>
let draft: ReturnType<typeof useDraft>
let stop: () => void
/** All drafts of a test. Those of pages that were left are still being saved. */
const drafts: (typeof draft)[] = []
/**
 * Reads whichever board is the current one, so after another `openPage` it tells of the new page.
 */
const prompts = () => board.shots.map(({ prompt }) => prompt)

/** A workbench, with the phone's storage as the last one has left it. */
async function openPage(
  name: MaybeRef<string> = 'film',
  options = {},
  ask: () => Promise<typeof board | undefined> = read,
) {
  // A new board for each page: nothing gets from one page to the next through memory.
  board = reactive(emptyBoard())
  const Page = defineComponent({
    setup() {
      const body = (version: typeof board) => buildWorkDraft('film', version)
      draft = useDraft(board, { name, body, shared, ...options }) as typeof draft
      drafts.push(draft)
      return () => null
    },
  })
  pageStack.start({ home: { page: async () => ({ default: Page }) } })
  void pageStack.relaunch('/home')
  const app = createApp(PageStack).use(createPinia())
  app.mount(document.createElement('div'))
  stop = () => app.unmount()
  // The draft is made in the page's setup, which runs only once the stack shows the page. Until
  // then `draft` is still that of the page before.
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  // Opening may throw a `Question`. `asking` puts it to the user and, after a yes, opens once
  // more.
  await asking(() => draft.open(ask))
}
/**
 * `place` counts from 1. The tick lets the watchers of the board run before the test goes on.
 */
const write = async (prompt: string, place = 1) => {
  board.shots[place - 1]!.prompt = prompt
  await nextTick()
}
/** The app ends without another word. */
async function reload() {
  // The app goes to the background before its page is unmounted, and comes back only when the
  // memory cache is empty, so that the next page can't read from it.
  pageStack.setForeground(false)
  stop()
  localStore.clearMemoryCache()
  pageStack.setForeground(true)
}

beforeEach(() => {
  setActivePinia(createPinia())
  localStorage.clear()
  // Emptying `localStorage` alone would leave copies in the memory cache.
  localStore.clearMemoryCache()
  service = { prompts: ['海', '猫'], tone: '' }
  save.mockReset().mockImplementation(take)
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(async () => {
  stop()
  // `splice(0)` empties the list as it hands the drafts over, so the next test begins with none.
  // Each end is awaited before that test sets up a service of its own.
  for (const one of drafts.splice(0)) await one.end()
  vi.restoreAllMocks()
})

it('is saved soon after a change, and not when nobody has changed it', async () => {
  await openPage()
  // Longer than a save takes to go out after a change, so that opening alone is shown to cause
  // none.
  await new Promise((resolve) => setTimeout(resolve, 900))
  expect(save).not.toHaveBeenCalled()
  await write('海边')
  await vi.waitFor(() => expect(service.prompts[0]).toBe('海边'))
})

it('is there again after a reload, also when the service could not be reached', async () => {
  await openPage()
  save.mockRejectedValue(new ApiError('网络中断'))
  await write('海边的猫')
  await reload()
  // The service can be reached again, but still has the old text. The new one has to come from the
  // phone and go out without anybody typing.
  save.mockImplementation(take)
  await openPage()
  expect(prompts()).toEqual(['海边的猫', '猫'])
  await vi.waitFor(() => expect(service.prompts[0]).toBe('海边的猫'))
})

it('on a phone without room, whoever writes for this phone alone is told, once', async () => {
  await openPage('copy', copied)
  // Kept so that the spy can hand over to the real one later, when there is room again.
  const { set } = storage
  // False is the answer of a storage that could not write.
  const full = vi.spyOn(storage, 'set').mockReturnValue(false)
  const toast = vi.spyOn(dialogs, 'toast')
  await write('海边')
  await draft.saveNow()
  await write('海边的猫')
  await draft.saveNow()
  expect(toast).toHaveBeenCalledOnce()
  expect(toast.mock.lastCall![0].title).toContain('存储空间已满')
  // There is room again, and nobody types.
  full.mockImplementation(set)
  await reload()
  // Leaves only what lies in `localStorage`, which outlives the app.
  sessionStorage.clear()
  await openPage('copy', copied)
  expect(prompts()).toEqual(['海边的猫', '猫'])
})

/**
 * `dead` fails before anything has reached the service. With `lost` the service has the text,
 * though the page hears of a failure.
 */
const dead = () => Promise.reject(new ApiError('网络中断'))
const lost = async (body: Body) => take(body).then(dead)
// `keepsMine` stands only where both have rewritten the same shot, and a case without it must not
// ask. Elsewhere the shots are joined one by one: from 海 and 猫, 山 here and 狗 there become 山 and 狗.
it.each([
  { when: 'nobody has written here', their: ['湖', '猫'], left: ['湖', '猫'] },
  { when: 'each has rewritten another shot', mine: '山', their: ['海', '狗'], left: ['山', '狗'] },
  { when: 'its save was lost', mine: '山', send: dead, their: ['海', '狗'], left: ['山', '狗'] },
  {
    when: 'the answer to its save was lost',
    mine: '山',
    send: lost,
    their: ['山', '狗'],
    left: ['山', '狗'],
  },
  {
    when: 'both have rewritten one shot, and this text is chosen',
    mine: '山',
    send: dead,
    their: ['湖', '狗'],
    keepsMine: true,
    left: ['山', '狗'],
  },
  {
    when: 'both have rewritten one shot, and the other text is chosen',
    mine: '山',
    send: dead,
    their: ['湖', '狗'],
    keepsMine: false,
    left: ['湖', '狗'],
  },
])(
  'goes on with $left after another phone has written, when $when',
  async ({ mine, send = take, their, keepsMine, left }) => {
    const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: keepsMine ?? false, text: '' })
    await openPage()
    save.mockImplementation(send)
    if (mine) await write(mine)
    await draft.saveNow().catch(() => undefined)
    // Set after the save has settled, or the save would overwrite what the other phone has
    // written.
    service.prompts = their
    await asking(() => draft.open(read))
    expect(prompts()).toEqual(left)
    await reload()
    await openPage()
    expect(prompts()).toEqual(left)
    // Counted after the reload, too: a question that has been answered must not come again with
    // the next page.
    expect(modal).toHaveBeenCalledTimes(keepsMine === undefined ? 0 : 1)
  },
)

it('a slow save of a page that was left does not hide what the next page writes', async () => {
  await openPage()
  let arrive = () => {}
  save.mockImplementationOnce(async (body) => {
    await new Promise<void>((resolve) => (arrive = resolve))
    await take(body)
  })
  await write('旧')
  await reload()
  const opened = openPage()
  // `arrive` does nothing until the save has begun and put its `resolve` there. Called earlier, it
  // would leave the save hanging for good.
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  arrive()
  await opened
  await write('新')
  await draft.saveNow()
  expect(service.prompts[0]).toBe('新')
})

it('that the service never has lies on the phone until its film is finished', async () => {
  await openPage('copy', copied)
  await write('改过')
  await reload()
  await openPage('copy', copied)
  expect(prompts()[0]).toBe('改过')
  // Not awaited: the text has to be gone from the phone even if the app ends right after.
  void draft.end()
  await reload()
  await openPage('copy', copied)
  expect(prompts()[0]).toBe('海')
})

it.each([
  { what: 'a copied film', options: copied },
  { what: 'an idea', options: { shared: { ...shared, mayBeSaved: () => false } } },
])('what was written into $what and taken back does not return', async ({ options }) => {
  await openPage('back', options)
  // Here each step is saved, the change as well as its undoing. The second round below leaves both
  // to the reload, so the undoing has to replace what was kept in that case, too.
  for (const prompt of ['改过', '海']) {
    await write(prompt)
    await draft.save()
  }
  await reload()
  await openPage('back', options)
  expect(prompts()[0]).toBe('海')
  for (const prompt of ['改过', '海']) await write(prompt)
  await reload()
  await openPage('back', options)
  expect(prompts()[0]).toBe('海')
})

it.each([
  { does: 'takes it over', options: copied, hears: true, left: ['湖', '猫'] },
  { does: 'leaves it alone', left: ['湖', '猫'] },
  { does: 'joins it with what was written there', writes: true, left: ['湖', '狗'] },
])('of what another tab has put on the phone, an older one $does', async (row) => {
  // Nothing reaches the service, so what the tabs make of each other's text is decided on the
  // phone alone.
  save.mockImplementation(dead)
  await openPage('film', row.options)
  await write('山')
  await draft.saveNow().catch(() => undefined)
  const key = 'KEY_BOT_DRAFT_film_'
  const entry = JSON.parse(localStorage.getItem(key)!)
  entry.data.draft.shots[0].prompt = '湖'
  localStorage.setItem(key, JSON.stringify(entry))
  if (row.hears) {
    // Browsers send this event only to the other tabs, not to the one that has written, so the
    // test has to send it itself. Without it the page has not been told of the change.
    window.dispatchEvent(new StorageEvent('storage', { key }))
    await vi.waitFor(() => expect(prompts()).toEqual(row.left))
  }
  if (row.writes) await write('狗', 2)
  await reload()
  // Read from the storage itself, since the question is what the page that left has put there, not
  // what a new one would show.
  const { shots } = JSON.parse(localStorage.getItem(key)!).data.draft as typeof board
  expect(shots.map(({ prompt }) => prompt)).toEqual(row.left)
})

/**
 * Only the first shot, at place 0, gets the prompt; the others are those of the current board.
 */
const showing = (prompt: string) => ({
  ...board,
  shots: board.shots.map((shot, place) => (place ? shot : { ...shot, prompt })),
})
/** Another tab writes into the first shot, after it has saved an older text, or this one. */
function writeElsewhere(prompt: string, saved = '') {
  // With `saved`, the entry names that text as the one sent last and as a version that the draft
  // goes back to, and the service has it. Without it, the entry goes back to nothing and the
  // service stays as it is.
  const base = saved && JSON.stringify(buildWorkDraft('film', showing(saved)))
  const data = { draft: showing(prompt), base, bases: saved ? [showing(saved)] : [] }
  localStorage.setItem('KEY_BOT_DRAFT_film_', JSON.stringify({ data, expiresAt: null }))
  if (saved) service.prompts = [saved, '猫']
}

it.each([
  { when: 'has written there itself', mine: '山', asked: 1 },
  { when: 'has not', asked: 0 },
])('takes the text of another tab, and first asks whoever $when', async ({ mine, asked }) => {
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: false, text: '' })
  await openPage()
  if (mine) await write(mine)
  // The same text comes twice, first unsaved and then saved. By the second time the page has it
  // already, so even whoever wrote 山 is asked just once.
  for (const saved of ['', '湖']) {
    writeElsewhere('湖', saved)
    await asking(() => draft.open(read))
  }
  expect(prompts()).toEqual(['湖', '猫'])
  expect(modal).toHaveBeenCalledTimes(asked)
})

it('asks whoever has gone on with the text of another tab when another phone has saved its own', async () => {
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: true, text: '' })
  await openPage()
  // The other tab writes after the service has taken 山 and before the page hears of it, so the
  // page finds 湖 on the phone when its save is done.
  save.mockImplementationOnce((body) => take(body).then(() => writeElsewhere('湖')))
  await write('山')
  await draft.saveNow()
  expect(prompts()[0]).toBe('湖')
  await write('湖边')
  // Now 湖边 stands here and 河 there, and neither side has seen the other's text, so the user has to
  // decide.
  service.prompts = ['河', '猫']
  await asking(() => draft.open(read))
  expect(modal).toHaveBeenCalledOnce()
  expect(prompts()[0]).toBe('湖边')
})

it('asks anew whoever writes on before the other text has come', async () => {
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: false, text: '' })
  await openPage()
  await write('山')
  service.prompts = ['河', '猫']
  const slowly = () => write('山顶').then(read)
  // The first opening asks about 山. The second, after one question, writes 山顶 before it reads, so
  // that answer was for a text that is no longer there and a second question follows. The third
  // reads at once and takes 河.
  await asking(() => draft.open(modal.mock.calls.length === 1 ? slowly : read))
  expect(modal).toHaveBeenCalledTimes(2)
  expect(prompts()[0]).toBe('河')
})

it('asks whoever has left before the question only when they are back', async () => {
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: true, text: '' })
  await openPage()
  await write('山')
  service.prompts = ['河', '猫']
  await reload()
  // A page that is being left has nobody to answer it. The question waits for the next opening.
  expect(modal).not.toHaveBeenCalled()
  await openPage()
  expect(modal).toHaveBeenCalledOnce()
  expect(prompts()[0]).toBe('山')
})

it('keeps the text that another tab has taken over, though the service still has that one’s own', async () => {
  await openPage()
  await write('山')
  // The entry says that 山 was written on top of 湖. So the 湖 at the service is the older text and
  // not a rival one.
  writeElsewhere('山', '湖')
  await asking(() => draft.open(read))
  expect(prompts()).toEqual(['山', '猫'])
})

it('asks before a text that comes late to the service replaces what another tab has written since', async () => {
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: true, text: '' })
  await openPage()
  // The page itself has written nothing. Still, the phone has 湖 and the service 山, and both differ
  // from the 海 that it was opened with, so neither may silently replace the other.
  writeElsewhere('湖')
  service.prompts = ['山', '猫']
  await asking(() => draft.open(read))
  expect(modal).toHaveBeenCalledOnce()
  expect(prompts()).toEqual(['湖', '猫'])
})

it('goes out again seconds after a busy service', async () => {
  await openPage()
  // Only now, so that the page opens in real time. Just the timeouts are faked, and the test can
  // step through the wait before the next attempt.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  save.mockRejectedValueOnce(new ApiError('系统繁忙', { ret: 500 }))
  await write('海边')
  await vi.advanceTimersByTimeAsync(1000)
  // One second on, the single attempt has failed and no other has followed. The next falls within
  // the six seconds after that, and `take` answers it.
  expect([save.mock.calls.length, service.prompts[0]]).toEqual([1, '海'])
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  expect(service.prompts[0]).toBe('海边')
})

it('asks nobody when the service answers a field otherwise than it was saved, and saves that again', async () => {
  const modal = vi.spyOn(dialogs, 'modal')
  await openPage()
  board.tone = '热情'
  await draft.saveNow()
  // The tone is named in `echoes`: a different answer from the service does not count as somebody
  // else's writing. The page keeps its own and sends it again, here and after a reload.
  service.tone = '平淡'
  await asking(() => draft.open(read))
  expect(board.tone).toBe('热情')
  await vi.waitFor(() => expect(service.tone).toBe('热情'))
  service.tone = '平淡'
  await reload()
  await openPage()
  expect(board.tone).toBe('热情')
  expect(modal).not.toHaveBeenCalled()
})

it('takes its place on the phone once it has a name, and leaves what another tab has written', async () => {
  const lies = (name: string) =>
    JSON.parse(localStorage.getItem(`KEY_BOT_DRAFT_${name}_`) ?? '{}').data?.draft.style
  // In the first round the old place has to be empty after the move. In the second another tab has
  // written 山 there, which has to stay.
  for (const other of ['', '山']) {
    const name = ref('idea')
    await openPage(name, { shared: { ...shared, mayBeSaved: () => false } })
    board.style = '海边'
    await draft.saveNow()
    if (other)
      localStorage.setItem('KEY_BOT_DRAFT_idea_', JSON.stringify({ data: { draft: { style: other } } }))
    name.value = 'film'
    // No tick is awaited after the new name, so the draft has to move at the very moment of the
    // change.
    expect([lies('film'), lies('idea')]).toEqual(['海边', other || undefined])
    await reload()
  }
})

it('goes on from the phone when the service does not tell of it, and is saved anew', async () => {
  await openPage()
  await write('海边')
  await draft.saveNow()
  await reload()
  service.prompts = []
  // The service answers with no film at all, which must not empty the board: the phone's copy is
  // shown and goes out without another change.
  await openPage('film', {}, async () => undefined)
  expect(prompts()[0]).toBe('海边')
  await vi.waitFor(() => expect(service.prompts[0]).toBe('海边'))
})

it('has what it sent again when another phone has saved at the same moment', async () => {
  await openPage()
  await write('山')
  await draft.saveNow()
  // The other phone has not seen 山 and saves the old 海 along with its own 狗. As 海 is what this
  // page began with, it is no change by the other side: 山 stays, 狗 is taken over, and both are
  // sent.
  service.prompts = ['海', '狗']
  await asking(() => draft.open(read))
  expect(prompts()).toEqual(['山', '狗'])
  await vi.waitFor(() => expect(service.prompts).toEqual(['山', '狗']))
})
