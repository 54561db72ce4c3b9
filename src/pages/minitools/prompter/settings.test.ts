/*
 * Runs the prompter's settings in a small mounted app and compares what they show with what lies
 * in localStore. User 1 signs in before each test, and the app is unmounted after it. A kept
 * script has to be stored before the tool opens, since the settings read their note as they are
 * created.
 */
import { createApp, defineComponent, h, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { completeLogin } from '@/account/login/login'
import { useUserStore } from '@/service/user'
import { pageStack, runHooks } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import '@/service/http/testing'
import { localStore } from '@/utils/localStore'
import { readDrafts, withDraft, writeDrafts } from './drafts'
import { samples } from './script'
import { type PrompterSettings, usePrompterSettings } from './settings'

const written = '安娜写的稿子'
const key = 'prompter_store_v1_1'
const stored = () => localStore.get<PrompterSettings>(key)
const signIn = () => completeLogin({ token: 'anna', user: { id: 1 } })

let settings: PrompterSettings
let app: ReturnType<typeof createApp>
const open = () => {
  const tool = defineComponent(() => {
    settings = usePrompterSettings()
    return () => h('p')
  })
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () => h(tool)
    },
  })
  app.mount(document.createElement('div'))
}
beforeEach(signIn)
afterEach(() => app?.unmount())

it('what was changed is there again, also when the page was left at once', () => {
  localStore.set(key, { text: written, speed: 0, focusOn: false })
  open()
  // A speed of 0 counts as missing and becomes 4, whereas a focusOn of false is kept.
  expect(settings).toMatchObject({ text: written, speed: 4, fontSize: 56, focusOn: false, countdownOn: true })
  settings.speed = 9
  // Hiding the page saves at once, without the half second that a change otherwise waits.
  runHooks(pageStack.top!, 'hide')
  expect(stored()).toMatchObject({ text: written, speed: 9 })
})

it.each([
  { types: '', finds: written, drafts: [] },
  { types: '新的稿子', finds: '新的稿子', drafts: [written] },
])(
  'after a login has ended, "$types" neither shows nor replaces the script',
  async ({ types, finds, drafts }) => {
    localStore.set(key, { text: written })
    useUserStore().clearUserInfo()
    open()
    expect(settings.text).toBe(samples[0].text)
    if (types) settings.text = types
    runHooks(pageStack.top!, 'hide')
    // Untouched settings write nothing, and typed ones do not reach the note of user 1.
    expect(stored()?.text).toBe(written)

    signIn()
    await nextTick()
    // The sample gives way to the kept script; a typed text stays and sends the kept one to the
    // drafts.
    expect(settings.text).toBe(finds)
    expect(readDrafts().map(({ text }) => text)).toEqual(drafts)
  },
)

it('drafts that the phone does not take leave the old ones as they were', () => {
  expect(writeDrafts(withDraft('一', written))).toBe(true)
  // Two refusals: one for the new list, one for putting the old list back.
  vi.spyOn(localStore, 'set').mockReturnValueOnce(false).mockReturnValueOnce(false)
  expect(writeDrafts(withDraft('二', written))).toBe(false)
  expect(readDrafts().map(({ name }) => name)).toEqual(['一'])
})
