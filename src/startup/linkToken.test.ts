/*
 * Takes the token of a link through `signInWithLink` and compares what the user is asked with the
 * token that is left. Each row sets who was here before, the id that the service gives for the
 * link's token and the question expected, if there is one. The dialog answers no, so a question
 * must leave the token as it was, and without one the link's token must take its place.
 */
import { beforeEach, expect, it } from 'vitest'
import { completeLogin } from '@/account/login/login'
import { modal, refuse, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { localStore } from '@/utils/localStore'
import { asRecord } from '@/utils/values'
import { signInWithLink } from './linkToken'

const anna = 1
const signIn = (phone = '13700000001') => completeLogin({ token: 'anna', user: { id: anna, phone } })
/**
 * The empty text stays empty, since the default phone replaces only undefined.
 */
const withoutPhone = () => signIn('')
/**
 * The login is gone afterwards, but the store still knows Anna as `OWNER`, so a link of hers asks
 * nothing.
 */
function signInAndOut() {
  signIn()
  useUserStore().clearUserInfo()
}
beforeEach(() => {
  modal.mockResolvedValue({ confirm: false, text: '' })
  localStore.set('PRIVACY_POLICY_AGREED', true)
})

it.each([
  { who: 'a new user', before: () => undefined, linked: 2, asks: /账号“小海”，之后的充值/ },
  { who: 'Anna, signed in, with a link of hers', before: () => signIn(), linked: anna },
  { who: 'Anna, signed in, with another’s link', before: () => signIn(), linked: 2, asks: /当前账号将退出/ },
  { who: 'Anna, who could not sign in again', before: withoutPhone, linked: 2, asks: /没有绑定手机号/ },
  { who: 'Anna, signed out, with a link of hers', before: signInAndOut, linked: anna },
  { who: 'Anna, signed out, with another’s link', before: signInAndOut, linked: 2, asks: /之后的充值/ },
])('a link that signs in asks $who: $asks', async ({ before, linked, asks }) => {
  before()
  const token = useUserStore().getToken()
  // `accountOf` puts the link's token into the query, which decides whose account the reply
  // describes.
  const idOf = (query: unknown) => (asRecord(query).token === 'linked' ? linked : anna)
  serve((_, query) => success({ user: { id: idOf(query), nickname: '小海' } }))
  await signInWithLink('linked')
  const questions = modal.mock.calls.map(([{ content }]) => content)
  expect(questions).toEqual(asks ? [expect.stringMatching(asks)] : [])
  expect(useUserStore().getToken()).toBe(asks ? token : 'linked')
})

it('a link whose login has ended signs nobody out', async () => {
  signIn()
  // `accountOf` turns this reply into undefined, and `agreesToSwitch` then says no before the old
  // login is cleared.
  serve(refuse(401, '登录已过期，请重新登录'))
  await signInWithLink('linked')
  expect(modal).not.toHaveBeenCalled()
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '登录链接已失效，请重新获取' }))
  expect(useUserStore().getToken()).toBe('anna')
})
