/*
 * Drives the one-click login with a fake carrier plug-in, from the fetching of the key to the
 * answer of the carrier's page. `openPage` stands for a login page and lets the preparation run to
 * its end; `answer` then plays the plug-in's part. Timers are faked, because the code pauses
 * between its steps.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { sentMethods, serve, success, toast } from '@/service/http/testing'
import { device } from '@/shell/device'
import { type CarrierLogin, type CarrierResult, phone } from '@/shell/phone'
import { useCarrierLogin } from './useCarrierLogin'
import { useLoginFlow } from './useLoginFlow'

const finish = vi.fn()
let carrier: { [Name in keyof CarrierLogin]: ReturnType<typeof vi.fn> }
/**
 * Any other method is answered with a token, so the same setting also serves the login.
 */
const config = (settings: object) =>
  serve((method) => success(method === 'Tenant.GetAppLoginConfig' ? settings : { token: 'signed in' }))

beforeEach(() => {
  vi.useFakeTimers()
  // By default the plug-in takes the key and finds the phone fit at once, while `getLoginToken`
  // stays unanswered until `answer`.
  carrier = {
    setAuthSDKInfo: vi.fn((_, done) => done()),
    checkEnvAvailable: vi.fn((_, done) => done({ resultCode: '600000' })),
    getLoginToken: vi.fn(),
    quitLoginPage: vi.fn(),
  }
  // `useCarrierLogin` reads this once when it is called, so it must be set before `openPage`.
  phone.carrierLogin = carrier as unknown as CarrierLogin
  config({ aliyun_auth_enabled: '1', aliyun_auth_sdk_key: 'android' })
})
afterEach(() => {
  vi.useRealTimers()
  delete phone.carrierLogin
})

/** The login page, or one on which nothing may open by itself. */
async function openPage(isUntouched = true) {
  // The scope takes the place of a component: stopping it triggers `onScopeDispose`, as leaving
  // the page would.
  const page = effectScope()
  const { open } = page.run(() => useCarrierLogin(useLoginFlow(finish), () => isUntouched))!
  await vi.runAllTimersAsync()
  return { open, leave: () => page.stop() }
}
const answer = async (result: Partial<CarrierResult>) => {
  // The third argument of `getLoginToken` is the callback for results.
  carrier.getLoginToken.mock.lastCall![2](result)
  await vi.runAllTimersAsync()
}

// The iPhone key only replaces the main one: without a main key, nothing is handed over, even on
// an iPhone. An undefined `key` means that the plug-in was never called.
it.each([
  { when: 'on Android', platform: 'android', ios: 'ios', key: 'android' },
  { when: 'on an iPhone', platform: 'ios', ios: 'ios', key: 'ios' },
  { when: 'on an iPhone without a key of its own', platform: 'ios', ios: '', key: 'android' },
  { when: 'with a key for iPhones only', platform: 'ios', main: '', ios: 'ios', key: undefined },
  { when: 'switched off', platform: 'android', enabled: '0', ios: '', key: undefined },
] as const)('$when, the plug-in gets the key "$key"', async ({ platform, ios, key, ...rest }) => {
  vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform })
  const { main = 'android', enabled = '1' } = rest as { main?: string; enabled?: string }
  config({ aliyun_auth_enabled: enabled, aliyun_auth_sdk_key: main, aliyun_auth_sdk_key_ios: ios })
  await openPage()
  expect(carrier.setAuthSDKInfo.mock.lastCall?.[0]).toBe(key)
  expect(carrier.getLoginToken).toHaveBeenCalledTimes(key ? 1 : 0)
})

describe('the carrier’s page', () => {
  it.each([
    { when: 'the plug-in never says that it took the key', take: () => undefined },
    {
      when: 'the plug-in refuses the key',
      // Thrown inside a promise's constructor, this becomes a rejection, which `handOver` logs
      // before it goes on.
      take: () => {
        throw new Error('refused')
      },
    },
  ])('opens also when $when', async ({ take }) => {
    carrier.setAuthSDKInfo.mockImplementation(take)
    await openPage()
    expect(carrier.checkEnvAvailable).toHaveBeenCalledOnce()
    expect(carrier.getLoginToken).toHaveBeenCalledOnce()
  })

  // `opensItself` is asked only for the automatic opening; `open` ignores it.
  it('does not open over what the user has gone on to, but by the button', async () => {
    const { open } = await openPage(false)
    expect(carrier.getLoginToken).not.toHaveBeenCalled()
    open()
    expect(carrier.getLoginToken).toHaveBeenCalledOnce()
  })

  it('closes with the login page, and signs nobody in after that', async () => {
    const { leave } = await openPage()
    leave()
    // The late token is dropped because leaving has set `hasLeft`.
    await answer({ resultCode: '600000', token: 'carrier' })
    expect(carrier.quitLoginPage).toHaveBeenCalled()
    expect(sentMethods()).not.toContain('Tenant.AliyunMobileAuth')
  })

  // Only a success without a token earns a toast; the other two codes close the page without a
  // word to the user.
  it.each([
    { result: { resultCode: '600000', token: 'carrier' }, signsIn: true },
    { result: { resultCode: '600000' }, text: '一键登录失败，请使用短信验证码登录' },
    { result: { resultCode: '700000' } },
    { result: { resultCode: '600015' } },
  ])('that answers $result.resultCode and "$result.token" signs in: $signsIn', async (row) => {
    await openPage()
    // This code only says that the carrier's page has opened, so it must not close it.
    await answer({ resultCode: '600001' })
    expect(carrier.quitLoginPage).not.toHaveBeenCalled()
    await answer(row.result)
    expect(carrier.quitLoginPage).toHaveBeenCalledOnce()
    expect(finish).toHaveBeenCalledTimes(row.signsIn ? 1 : 0)
    expect(toast.mock.lastCall?.[0].title).toBe(row.text)
  })
})
