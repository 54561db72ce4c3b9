/*
 * Takes notes through sign-ins, sign-outs, another tab's writes and a full phone, and looks at who
 * finds them and where they lie. `signIn` and `signOut` change the session that the notes share.
 * `noteOf` makes a note that follows the account, while `openPage` makes one inside a mounted
 * component, which stays with whoever opened it. Both use the name SCRIPT, so a note made later
 * reads what an earlier one stored for the same owner.
 */
import { createApp, h } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { completeLogin } from '@/account/login/login'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import '../http/testing'
import { useUserStore } from '../user'
import { nameOwners } from './oldNotes'
import { ownNote } from './ownNote'

interface Script {
  text: string
}
const written = { text: '安娜的稿子' }
const signIn = (id = 1) => completeLogin({ token: `user-${id}`, user: { id } })
const signOut = () => useUserStore().clearUserInfo()
const noteOf = (options = {}) => ownNote<Script>('SCRIPT', options)

/** A page that somebody opens now. */
function openPage(options = {}) {
  // `mount` runs `setup` at once, so the note is there when it is returned.
  let note!: ReturnType<typeof noteOf>
  const app = createApp({
    setup() {
      note = noteOf({ isOfPage: true, ...options })
      return () => h('p')
    },
  })
  app.mount(document.createElement('div'))
  return note
}
/** What another tab writes, as this one hears of it. */
function writeElsewhere(text: string) {
  const key = 'KEY_BOT_SCRIPT_1'
  localStorage.setItem(key, JSON.stringify({ data: { text, owner: '1' }, expiresAt: null }))
  // A browser sends this event only to other tabs, so here it is sent by hand.
  window.dispatchEvent(new StorageEvent('storage', { key }))
}

beforeEach(() => {
  sessionStorage.clear()
  signIn()
})

it.each([
  { who: 'the same account', next: () => signIn(), finds: written },
  { who: 'the next account', next: () => signIn(2), finds: {} },
  { who: 'a visitor', next: () => {}, finds: {} },
])('after a sign-out, $who finds $finds', ({ next, finds }) => {
  noteOf().write(written)
  signOut()
  next()
  expect(openPage().read()).toMatchObject(finds)
  expect(noteOf().read()).toMatchObject(finds)
  // Account 2's login runs past this text because it names its owner, so account 1 finds it again.
  signIn()
  expect(noteOf().read()).toMatchObject(written)
})

it('an open page goes on for its owner when the login ends', () => {
  const note = openPage()
  signOut()
  // The note took '1' as its opener when it was made. `isOwner` is false now, so `whose` keeps
  // that, and the text goes to SCRIPT_1.
  note.write(written)
  expect(note.read()).toMatchObject(written)
  expect(openPage().read()).toEqual({})
  signIn()
  expect(noteOf().read()).toMatchObject(written)
})

it('what a visitor begins is gone with the tab, or goes to whoever signs in', () => {
  signOut()
  // OWNER is still '1', so the visitor counts as a guest and `write` passes over the phone.
  expect(openPage().write(written)).toBe('visit')
  expect(JSON.stringify({ ...localStorage })).not.toContain(written.text)
  signIn(2)
  // This read also moves the text: `stored` finds it under SCRIPT_, writes it to SCRIPT_2 and
  // drops the first.
  expect(openPage().read()).toMatchObject(written)
  expect(sessionStorage.getItem('SCRIPT_')).toBeNull()
})

it('the text of a page that was open during the login joins the account’s own', () => {
  noteOf().write({ text: '旧' })
  signOut()
  const note = openPage({ join: (own: Script, begun: Script) => ({ text: own.text + begun.text }) })
  note.write({ text: '新' })
  signIn()
  // The first write after the login joins '旧' with the '新的' given here. The '新' from before is
  // dropped, or the result would hold it twice.
  note.write({ text: '新的' })
  expect(noteOf().read().text).toBe('旧新的')
})

it('a change begins with what another tab has written', () => {
  const note = noteOf()
  const hear = vi.fn()
  note.follow(hear)
  note.write({ text: '一' })
  writeElsewhere('二')
  expect(hear).toHaveBeenCalledOnce()
  // `change` starts from what is stored now, '二', not from the '一' that this note wrote last.
  note.change(({ text }) => ({ text: `${text}三` }))
  expect(note.read().text).toBe('二三')
})

it.each([
  {
    room: 'when the caches are gone',
    // The first try fails while this cache is there; `setWithRoom` clears it, and the second
    // succeeds.
    takes: () => !localStorage.getItem('KEY_BOT_home_cache'),
    kept: 'phone',
  },
  { room: 'nowhere but in the tab', takes: () => false, kept: 'visit' },
])('on a full phone with room $room it lies on the $kept', ({ takes, kept }) => {
  localStore.set('home_cache', 'x')
  // Taken before the spy replaces it, so the mock can still store.
  const { set } = storage
  const full = vi.spyOn(storage, 'set').mockImplementation((key, value) => takes() && set(key, value))
  expect(noteOf().write(written)).toBe(kept)
  full.mockRestore()
  localStore.clearMemoryCache()
  expect(noteOf().read()).toMatchObject(written)
})

it('ends when its time is over', () => {
  vi.useFakeTimers()
  noteOf({ seconds: 60 }).write(written)
  vi.advanceTimersByTime(60_001)
  // Made without `seconds`: the end was stored with the text.
  expect(noteOf().read()).toEqual({})
  vi.useRealTimers()
})

it('what lies there without a name goes to the last owner', () => {
  localStorage.setItem('extract_text_history', JSON.stringify([{ text: '一', time: '' }]))
  nameOwners()
  expect(ownNote<{ texts: object[] }>('extract_text_history').read().texts).toHaveLength(1)
})
