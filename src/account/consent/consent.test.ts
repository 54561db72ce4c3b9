/*
 * Checks when the consent dialog appears, what its answer leaves in storage and when a stored
 * consent counts. The phone's maker and the dialog's answer are mocked, while storage and session
 * are real. Each test starts with a fresh store, empty storage and a phone that must ask.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useSession } from '@/service/session/session'
import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { localStore } from '@/utils/localStore'
import { hasBiometricConsent, isConsentGatedDevice, requestBiometricConsent } from './consent'

const info = vi.spyOn(device, 'info')
const modal = vi.spyOn(dialogs, 'modal')
/**
 * The cast lets a test give the maker alone.
 */
const phoneOf = (manufacturer: string) =>
  info.mockReturnValue({ manufacturer } as ReturnType<typeof device.info>)
const answer = (confirm: boolean) => modal.mockResolvedValue({ confirm, text: '' })

beforeEach(() => {
  setActivePinia(createPinia())
  localStorage.clear()
  // Drops the counted calls as well as the last answer, so a test that expects a dialog has to
  // call `answer` first.
  modal.mockReset()
  phoneOf('OnePlus 12')
})

it.each([
  { maker: 'OnePlus Technology', gated: true },
  { maker: 'realme', gated: true },
  { maker: 'Apple', gated: false },
  { maker: '', gated: false },
])('a phone of "$maker" asks for consent: $gated', ({ maker, gated }) => {
  phoneOf(maker)
  expect(isConsentGatedDevice()).toBe(gated)
})

describe('before media of a person are taken', () => {
  it('other phones go on without a dialog', async () => {
    phoneOf('Apple')
    expect(await requestBiometricConsent({ type: 'face' })).toBe(true)
    expect(modal).not.toHaveBeenCalled()
    // Being let through is not consent: nothing was asked, so nothing counts as agreed.
    expect(hasBiometricConsent()).toBe(false)
  })

  it('a page that always asks does so on every phone', async () => {
    phoneOf('Apple')
    answer(false)
    // False can only come from the refused dialog, since this phone is otherwise let through with
    // true.
    expect(await requestBiometricConsent({ type: 'face', always: true })).toBe(false)
  })

  it('two callers share one dialog, and its consent covers face and voice from then on', async () => {
    answer(true)
    // Neither call is awaited here, so the second arrives while the first one's dialog is open.
    // The first caller sets the wording and the stored source: voice, though the second names no
    // type.
    const asked = [requestBiometricConsent({ type: 'voice', purpose: '配音' }), requestBiometricConsent()]
    expect(await Promise.all(asked)).toEqual([true, true])
    expect(await requestBiometricConsent({ type: 'face' })).toBe(true)

    expect(modal).toHaveBeenCalledTimes(1)
    expect(modal.mock.calls[0]![0]).toMatchObject({
      title: '声音信息使用授权',
      content: expect.stringContaining('[声音信息]用于[配音]'),
    })
    expect(localStore.get('BIOMETRIC_CONSENT_AGREED')).toMatchObject({
      agreed: true,
      version: 'v1',
      source: 'voice',
    })
  })

  it('a refusal is not remembered: the next time the user is asked again', async () => {
    answer(false)
    expect(await requestBiometricConsent()).toBe(false)
    // Had the refusal been kept, this answer would never be reached and the result would stay
    // false.
    answer(true)
    expect(await requestBiometricConsent()).toBe(true)
  })
})

it.each([
  { stored: true, consents: true },
  { stored: { agreed: true }, consents: true },
  { stored: { agreed: false }, consents: false },
])('$stored in the storage counts as consent: $consents', ({ stored, consents }) => {
  // This first look finds nothing. The next must still notice the value written in between, be it
  // a bare true or an object whose `agreed` decides.
  expect(hasBiometricConsent()).toBe(false)
  // As another page does it, past the memory of `localStore`.
  localStorage.setItem('KEY_BOT_BIOMETRIC_CONSENT_AGREED', JSON.stringify({ data: stored, expiresAt: null }))
  expect(hasBiometricConsent()).toBe(consents)
})

it('the consent of a user does not count for a visitor', () => {
  localStore.set('BIOMETRIC_CONSENT_AGREED', true)
  // The consent is stored before the claim, which is what makes it stop counting.
  useSession().claim(1)
  expect(hasBiometricConsent()).toBe(false)
})
