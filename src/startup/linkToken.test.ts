import { beforeEach, expect, it } from 'vitest'
import { completeLogin } from '@/account/login/login'
import { modal, refuse, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { asRecord } from '@/utils/values'
import { signInWithLink } from './linkToken'

const anna = 1
const signIn = () => completeLogin({ token: 'anna', user: { id: anna } })
function signInAndOut() {
  signIn()
  useUserStore().clearUserInfo()
}
beforeEach(() => void modal.mockResolvedValue({ confirm: false, text: '' }))

it.each([
  { who: 'a new user', before: () => undefined, linked: 2, asks: false },
  { who: 'Anna, signed in, with a link of hers', before: signIn, linked: anna, asks: false },
  { who: 'Anna, signed in, with another’s link', before: signIn, linked: 2, asks: true },
  { who: 'Anna, signed out, with a link of hers', before: signInAndOut, linked: anna, asks: false },
  { who: 'Anna, signed out, with another’s link', before: signInAndOut, linked: 2, asks: true },
])('a link that signs in asks $who: $asks', async ({ before, linked, asks }) => {
  before()
  const token = useUserStore().getToken()
  serve((_, query) => success({ user: { id: asRecord(query).token === 'linked' ? linked : anna } }))
  await signInWithLink('linked')
  expect(modal).toHaveBeenCalledTimes(asks ? 1 : 0)
  expect(useUserStore().getToken()).toBe(asks ? token : 'linked')
})

it('a link whose login has ended signs nobody out', async () => {
  signIn()
  serve(refuse(401, '登录已过期，请重新登录'))
  await signInWithLink('linked')
  expect(modal).not.toHaveBeenCalled()
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '登录链接已失效，请重新获取' }))
  expect(useUserStore().getToken()).toBe('anna')
})
