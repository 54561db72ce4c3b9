import { beforeEach, describe, expect, it, vi } from 'vitest'
import { sentRequests, serve, success } from '@/service/http/testing'
import { purgeCachesOnVersionChange } from '@/service/session/cachePurge'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import type { ShellReply } from '@/shell/net'
import {
  biometricConsentTime,
  hasBiometricConsent,
  saveBiometricConsent,
  withdrawBiometricConsent,
} from './consent'
import { reportConsent, restoreConsent, tellWithdrawal } from './consentReport'

const read = 'Tenant.userConsentConfig'
const save = 'Tenant.userSaveConsentConfig'
const offline = new ShellFailure('request', 'offline')
const agreed = success({ agreed: 1, source: 'face', agreed_at: '2026-01-02 10:00:00' })
/**
 * Failed attempts count too, so the offline one from the `beforeEach` below is the first 0 in each
 * list.
 */
const reports = () =>
  sentRequests()
    .filter(({ url }) => url.includes(save))
    .map(({ data }) => (data as { agreed: number }).agreed)

beforeEach(() => {
  useUserStore().setToken('anna')
  useUserStore().setUserInfo({ id: 1 })
  vi.spyOn(console, 'info').mockReturnValue()
})

describe('a withdrawal without network', () => {
  beforeEach(async () => {
    saveBiometricConsent('page')
    serve((method) => (method === read ? agreed : offline))
    withdrawBiometricConsent()
    await reportConsent()
  })

  // `restoreConsent` first tries to send the withdrawal, fails again, and stops at the remaining
  // note before it reads the service's copy.
  it('is not undone by what the service still believes, also after an update of the app', async () => {
    purgeCachesOnVersionChange()
    expect(await restoreConsent()).toBeUndefined()
    expect(hasBiometricConsent()).toBe(false)
  })

  // The second call sends nothing: the first one's success has removed the note.
  it('reaches the service once there is a network', async () => {
    serve(success())
    await tellWithdrawal()
    await tellWithdrawal()
    expect(reports()).toEqual([0, 0])
  })

  it('is over when the user agrees anew', async () => {
    saveBiometricConsent('voice')
    serve(success())
    await tellWithdrawal()
    expect(reports()).toEqual([0])
  })

  // The note's key contains the account, so Ben's login finds none.
  it('does not concern another account', async () => {
    useUserStore().setToken('ben')
    useUserStore().setUserInfo({ id: 2 })
    expect(await restoreConsent()).toBe('2026-01-02 10:00:00')
  })
})

it('takes over a consent that was given on another phone', async () => {
  serve(agreed)
  expect(await restoreConsent()).toBe('2026-01-02 10:00:00')
  expect(hasBiometricConsent()).toBe(true)
  // The phone stamps the moment of the takeover, not the service's `agreed_at`.
  expect(Date.now() - biometricConsentTime()).toBeLessThan(60_000)
})

it('takes over nothing when the user has decided meanwhile', async () => {
  let answer!: (reply: ShellReply) => void
  serve((method) => (method === read ? new Promise((resolve) => (answer = resolve)) : success()))
  const restored = restoreConsent()
  // The question goes out only after some awaits; deciding earlier would change the count of
  // reports before `restoreConsent` notes it.
  await vi.waitFor(() => expect(answer).toBeDefined())
  saveBiometricConsent('page')
  void reportConsent()
  withdrawBiometricConsent()
  await reportConsent()
  answer(agreed)
  // The successful report has removed the note by now, so only the changed count keeps the late
  // answer out.
  expect(await restored).toBeUndefined()
  expect(hasBiometricConsent()).toBe(false)
})
