/*
 * Checks which voice stays chosen in a form while the lists behind it change, fail or pass to
 * another account. A small fake service answers from `listed` and `hasFailed`, which the tests
 * alter between visits; a visit runs the page's show hooks and waits for the answers. Every test
 * starts signed in, with one visit made and an empty form filled by it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type App, createApp, h, reactive } from 'vue'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { pageStack, runHooks } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { useVoices, type Voices } from './useVoices'
import { type VoiceItem, voiceKey } from './voices'

const form = reactive({ voice: null as VoiceItem | null, speech: null as { script?: string } | null })
let voices: Voices
let app: App
/** What the service lists. */
let listed: { public: string[]; own: string[] }
let hasFailed: boolean

/**
 * Real timers are in use here, so 20 ms give the requests and Vue's watchers time to finish.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20))
async function visit() {
  runHooks(pageStack.top!, 'show')
  await settled()
}
const choose = (key: string) => voices.choose(voices.find(key)!)
const chosen = () => form.voice?.voice_id
const ownKeys = () => voices.own.items.map(voiceKey)

beforeEach(async () => {
  useUserStore().setToken('token')
  Object.assign(form, { voice: null, speech: null })
  listed = { public: ['anna', 'ben'], own: ['me', 'mum'] }
  hasFailed = false
  serve((method) => {
    // Stands before the failure check, so a deletion succeeds even while the lists are refused.
    if (method.endsWith('deleteCosyVoice')) return success()
    if (hasFailed) return refuse(500, '繁忙')
    const isPublic = sentRequests().at(-1)!.url.includes('type=public')
    const ids = isPublic ? listed.public : listed.own
    // `id` differs from `voice_id`, so a mix-up of the two would show in the expected keys.
    return success({ list: ids.map((voice_id) => ({ id: `${voice_id}-1`, voice_id })) })
  })
  const Card = {
    setup() {
      voices = useVoices(form)
      return () => null
    },
  }
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () => h(Card)
    },
  })
  app.mount(document.createElement('div'))
  await visit()
})
afterEach(() => app.unmount())

it('a choice stays for as long as that voice exists', async () => {
  expect(chosen()).toBe('anna')
  choose('ben')
  // 'ben' moves from second place to second behind a newcomer, so falling back to the first voice
  // would give 'carl' and be noticed.
  listed.public = ['carl', 'ben']
  await visit()
  expect(chosen()).toBe('ben')
  hasFailed = true
  await visit()
  expect(chosen()).toBe('ben')
  hasFailed = false
  listed.public = ['carl']
  await visit()
  expect(chosen()).toBe('carl')
})

// `takeNew` may replace the choice only if nothing happened since `awaitNew`; choosing another
// voice or getting a speech ends the wait, and it then answers false.
it.each([
  { meanwhile: 'the user waits', act: () => undefined, becomes: 'me' },
  { meanwhile: 'another one is chosen', act: () => choose('ben'), becomes: 'ben' },
  { meanwhile: 'the old one has spoken', act: () => (form.speech = { script: '大家好' }), becomes: 'anna' },
])('a new voice is awaited, $meanwhile: $becomes', async ({ act, becomes }) => {
  voices.awaitNew()
  act()
  await settled()
  expect(voices.takeNew(voices.find('me')!)).toBe(becomes === 'me')
  expect(chosen()).toBe(becomes)
})

it('a deleted voice is gone at once, also when the list cannot be asked for', async () => {
  choose('me')
  // With the list refused, 'me' can only disappear because `remove` drops it locally; the choice
  // then falls back to 'anna'.
  hasFailed = true
  await voices.remove(form.voice!)
  await settled()
  expect([chosen(), ownKeys()]).toEqual(['anna', ['mum']])
})

it('the voices of one account are not shown to the next', async () => {
  choose('mum')
  hasFailed = true
  useUserStore().setToken('another account')
  await settled()
  // The refused request brings no new list, so the empty one shows that the change of account
  // itself cleared the old voices.
  expect(ownKeys()).toEqual([])
  hasFailed = false
  listed.own = ['stranger']
  await visit()
  expect([chosen(), ownKeys()]).toEqual(['anna', ['stranger']])
})
