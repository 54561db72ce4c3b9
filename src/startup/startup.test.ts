/*
 * Tests the steps of a start one by one, without `launch`: reading links, clearing old caches and
 * offering an update. They work on the real `localStore` and `storage`, emptied before each test;
 * the update dialog and the opening of the browser are replaced. Where a lifetime or a pause
 * matters, the clock is a false one that the test moves itself.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { purgeCachesOnVersionChange } from '@/service/session/cachePurge'
import { nameOwners } from '@/service/session/oldNotes'
import type { WebConfig } from '@/service/tenant/webconfig'
import { app } from '@/shell/app'
import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { parseQuery } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { siteConfig } from '@/utils/site'
import { checkAppUpdate } from './appUpdate'
import { extractScanTicket, readInvitation, recordMiniappLoginScene } from './launchLink'

beforeEach(() => {
  setActivePinia(createPinia())
  localStorage.clear()
  // `localStore` also keeps values in memory, which would outlast the clearing of the browser's
  // storage.
  localStore.clearMemoryCache()
  vi.spyOn(console, 'info').mockImplementation(() => undefined)
})

describe('the ticket of a desktop login', () => {
  const ticket = '0123456789abcdef0123456789ABCDEF'
  // The encoded address is found only after decoding. "%E0%A4%A" cannot be decoded, so the text is
  // searched as it stands. Without a name before it, the ticket must be the whole text: 31
  // characters or words behind it give "".
  it.each([
    { text: ticket, found: ticket },
    { text: `https%3A%2F%2Fa.b%2F%3Fticket%3D${ticket}%26x%3D1`, found: ticket },
    { text: `see s=${ticket}`, found: ticket },
    { text: `%E0%A4%A&ticket=${ticket}`, found: ticket },
    { text: ticket.slice(1), found: '' },
    { text: `${ticket} or so`, found: '' },
  ])('in "$text" is "$found"', ({ text, found }) => {
    expect(extractScanTicket(text)).toBe(found)
  })
})

describe('the inviter', () => {
  // In the third row the scene reads "user_id=0&uid=42". An id of 0 counts as no user, so 42 is
  // taken and replaces the earlier 3, which a plain link may not do.
  it.each([
    { when: 'a plain link names one', link: 'user_id=7', before: null, pid: '7' },
    { when: 'there is one already', link: 'user_id=7', before: '3', pid: '3' },
    { when: 'a scanned code names one', link: 'scene=user_id%3D0%26uid%3D42', before: '3', pid: '42' },
    { when: 'a scanned code names none', link: 'scene=login%3Dx', before: null, pid: null },
  ])('is $pid when $when', ({ link, before, pid }) => {
    if (before) localStore.set('PID', before)
    readInvitation(parseQuery(link))
    expect(localStore.get('PID')).toBe(pid)
  })
})

it('keeps the login scene of a scanned code for 5 minutes', () => {
  vi.useFakeTimers()
  expect(recordMiniappLoginScene({ scene: 'uid%3D1' })).toBe('')
  expect(recordMiniappLoginScene({ scene: 'login%3Dabc%26uid%3D1' })).toBe('abc')
  // The scene is stored for 300 seconds: it is read once at 299 and once at 301.
  vi.advanceTimersByTime(299_000)
  expect(localStore.get('PENDING_MINIAPP_LOGIN_SCENE')).toBe('abc')
  vi.advanceTimersByTime(2000)
  expect(localStore.get('PENDING_MINIAPP_LOGIN_SCENE')).toBeNull()
  vi.useRealTimers()
})

it('an update removes old caches but keeps the session, the consent, the tenant and written scripts', () => {
  const kept = ['TOKEN', 'USERINFO', 'PRIVACY_POLICY_AGREED', 'WEBCONFIG']
  kept.forEach((key) => localStore.set(key, 'x'))
  localStore.set('WEBCONFIG_TS', 1)
  localStore.set('BIOMETRIC_CONSENT_AGREED', true)
  localStore.set('APP_CACHE_VERSION', '4.5.7')
  storage.set('miniapp_style', {})
  localStore.set('OWNER', '1')
  storage.set('prompter_drafts_v1', [{ name: '开场', text: '大家好', time: 1 }])

  // The same order as in `launch`. The drafts were stored under a bare name and are expected under
  // one that ends in the owner's id, 1.
  nameOwners()
  purgeCachesOnVersionChange()
  const left = [...kept, 'OWNER', 'APP_CACHE_VERSION', 'prompter_drafts_v1_1']
  // The list is complete, so the biometric consent and the old style must be gone.
  expect(storage.keys().sort()).toEqual(left.map((key) => `KEY_BOT_${key}`).sort())
  // The configuration stays for the first drawing, but without its time it counts as outdated and
  // is fetched again.
  expect(localStore.get('WEBCONFIG_TS')).toBeNull()

  // The first run has noted the current version, so a second one must leave the caches alone.
  storage.set('miniapp_style', {})
  purgeCachesOnVersionChange()
  expect(storage.get('miniapp_style')).toEqual({})
})

describe('the offer of a newer version', () => {
  const newer = {
    app_update_enabled: 1,
    app_version_code: app.version.code + 1,
    app_update_url: 'https://a.b/app',
  }
  const modal = vi.spyOn(dialogs, 'modal')
  const openInBrowser = vi.spyOn(device, 'openInBrowser').mockReturnValue(true)
  const answer = (confirm: boolean) => ({ confirm, text: '' })
  beforeEach(() => {
    vi.clearAllMocks()
    // Without this no offer would be made at all, and the tests that expect none would prove
    // nothing.
    vi.spyOn(app, 'canUpdate', 'get').mockReturnValue(true)
    vi.useFakeTimers()
  })
  afterEach(() => vi.useRealTimers())

  // The switch must be the number 1, and the offered version must be higher, not equal.
  it.each([
    ['the switch is a text', { ...newer, app_update_enabled: '1' }],
    ['the version is this one', { ...newer, app_version_code: app.version.code }],
  ])('is not made when %s', async (_, config) => {
    await checkAppUpdate(config as Partial<WebConfig>)
    expect(modal).not.toHaveBeenCalled()
  })

  it('comes back until a forced update is accepted', async () => {
    modal.mockResolvedValueOnce(answer(false)).mockResolvedValueOnce(answer(true))
    const offer = checkAppUpdate({ ...newer, app_force_update: 1, app_update_desc: '第一行\n第二行' })
    // The refusal is followed by a pause of 500 ms, then the second dialog is accepted. The clock
    // stops there, so `app.quit`, due 1000 ms later, does not run.
    await vi.advanceTimersByTimeAsync(500)
    // Only a finished offer resets `isOpen`; until then any other check returns at once.
    await offer
    expect(modal).toHaveBeenCalledTimes(2)
    expect(modal).toHaveBeenLastCalledWith(
      expect.objectContaining({ showCancel: false, content: '第一行\n第二行' }),
    )
    expect(openInBrowser).toHaveBeenCalledOnce()
  })

  it.each([
    ['market://details?id=a.b', 'market://details?id=a.b'],
    ['/uploads/app.apk', siteConfig.fullUrl('/uploads/app.apk')],
  ])('%s opens outside of the app', async (app_update_url, opened) => {
    modal.mockResolvedValueOnce(answer(true))
    await checkAppUpdate({ ...newer, app_update_url })
    expect(openInBrowser).toHaveBeenCalledWith(opened)
    // The expected value comes from `fullUrl` itself, so this makes sure that a path really became
    // an address with a scheme.
    expect(opened).toMatch(/^\w+:/)
  })
})
