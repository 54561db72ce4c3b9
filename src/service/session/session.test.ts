/*
 * Checks what is left on the phone when account 1's login has ended and the same or another
 * account signs in. The hook stores the things and ends the login, and `left` reads them back.
 * Each test then signs in another way: with the user known at once, with a token whose user is
 * told later, or through another tab's storage.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { completeLogin } from '@/account/login/login'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { restart, serve, success } from '../http/testing'
import { useUserStore } from '../user'
import { useSession } from './session'

/**
 * The `owner` field is what lets it stay when another account takes over the phone.
 */
const paid = { url: '/photo.png', owner: 1 }
const options = { size: '720p', prompt: '安娜的婚礼' }

/** Anna has used the phone, and her login has ended. */
beforeEach(() => {
  completeLogin({ token: 'anna', user: { id: 1 } })
  localStore.set('BIOMETRIC_CONSENT_AGREED', true)
  localStore.set('TENANT_CODE', 'demo')
  localStore.set('CERTIFICATE_size', paid)
  storage.set('copy_theme_draft', '安娜的婚礼')
  storage.set('kling_user_prefs', JSON.stringify(options))
  // This leaves OWNER at '1', by which the next login is told apart.
  useUserStore().clearUserInfo()
})

const left = () => ({
  consent: localStore.get('BIOMETRIC_CONSENT_AGREED'),
  tenant: localStore.get('TENANT_CODE'),
  paid: localStore.get('CERTIFICATE_size'),
  draft: storage.get('copy_theme_draft'),
  options: JSON.parse(storage.get('kling_user_prefs') as string),
})

describe.each([
  { who: 'the same user', id: 1, isOther: false },
  { who: 'another user', id: 2, isOther: true },
])('after a login that has ended, $who', ({ id, isOther }) => {
  const found = isOther
    ? { consent: null, tenant: 'demo', paid, draft: undefined, options: { size: '720p' } }
    : { consent: true, tenant: 'demo', paid, draft: '安娜的婚礼', options }

  it('finds what is theirs', () => {
    expect(completeLogin({ token: 'next', user: { id } })).toBe(!isOther)
    expect(left()).toEqual(found)
    expect(restart).toHaveBeenCalledTimes(isOther ? 1 : 0)
    expect([localStore.get('TOKEN'), localStore.get('USERINFO')]).toMatchObject(['next', { id }])
  })

  it('finds it also when the service tells only later who they are', async () => {
    const user = useUserStore()
    user.setToken('next')
    // Only a token is known so far, so no account can be compared with OWNER yet.
    expect(restart).not.toHaveBeenCalled()
    serve(success({ user: { id } }))
    await user.getUserInfo()
    expect(left()).toEqual(found)
    expect(restart).toHaveBeenCalledTimes(isOther ? 1 : 0)
    expect(localStore.get('TOKEN')).toBe('next')
  })

  it('is noticed when they sign in in another browser tab', () => {
    // Goes past `localStore`, so the session learns of it only when `follow` reads anew.
    const store = (key: string, data: unknown) => storage.set(`KEY_BOT_${key}`, { data, expiresAt: null })
    store('OWNER', String(id))
    store('TOKEN', 'next')
    store('USERINFO', { id })
    const session = useSession()
    session.follow()
    expect(restart).toHaveBeenCalledTimes(isOther ? 1 : 0)
    // For account 2, `follow` returns at the restart, before it takes over the token, so the
    // account stays empty.
    expect(session.account).toBe(isOther ? '' : '1')
  })
})
