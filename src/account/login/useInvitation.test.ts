/*
 * Covers the invitation code from the pasted text to the service's verdict, and the login refusals
 * that make the code compulsory. The composable is wrapped in `reactive`, so its refs read and
 * write like plain fields. What the user is told is read from the last toast.
 */
import { describe, expect, it } from 'vitest'
import { reactive } from 'vue'
import { ApiError } from '@/service/http'
import { http, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useInvitation } from './useInvitation'

/**
 * The refusal sits in the body of an HTTP 200; `code` is the service's own number, on which the
 * composable decides.
 */
const refuse = (code: number, msg: string) => http(200, { ret: 400, code, msg })
const told = () => toast.mock.lastCall?.[0].title

// Separators go before the cut to 8: the second text has ten characters without its blanks, and
// loses only the last two.
it.each([
  { pasted: ' ab-cd_12 34 ', code: 'ABCD1234' },
  { pasted: 'AB CD 12 34 56', code: 'ABCD1234' },
])('"$pasted" becomes $code', ({ pasted, code }) => {
  const invitation = reactive(useInvitation())
  invitation.code = pasted
  // Holds without a tick in between, as the watcher runs synchronously.
  expect(invitation.code).toBe(code)
})

describe('the check of a code', () => {
  // Without its hyphen, the second code has six characters. Both fail before any request.
  it.each([
    { code: '', text: '请输入邀请码' },
    { code: 'abc-123', text: '邀请码为 8 位，请检查是否输入完整' },
  ])('needs a whole one, not "$code"', async ({ code, text }) => {
    const invitation = reactive(useInvitation())
    invitation.code = code
    expect(await invitation.verify()).toBe(false)
    expect(told()).toBe(text)
    expect(sentRequests()).toHaveLength(0)
  })

  it('is sent once for two taps', async () => {
    serve(success({ valid: true }))
    const invitation = reactive(useInvitation())
    invitation.code = 'abcd1234'
    // The first call marks itself as running before it waits, so the second gives up at once with
    // false.
    expect(await Promise.all([invitation.verify(), invitation.verify()])).toEqual([true, false])
    expect(sentRequests().map(({ data }) => data)).toEqual([{ invite_code: 'ABCD1234', tenant_code: 'demo' }])
  })

  // Only a refusal that condemns the code itself empties the field; after a general failure the
  // user can try the same code again.
  it.each([
    { answer: success({ valid: false }), text: '邀请码无效，请核对后重试', left: 'ABCD1234' },
    { answer: refuse(3003, '该邀请码已被使用'), text: '该邀请码已被使用', left: '' },
    { answer: refuse(500, '系统繁忙'), text: '系统繁忙', left: 'ABCD1234' },
  ])('that ends in "$text" leaves "$left" in the field', async ({ answer, text, left }) => {
    serve(answer)
    const invitation = reactive(useInvitation())
    invitation.code = 'abcd1234'
    expect(await invitation.verify()).toBe(false)
    expect(told()).toBe(text)
    expect(invitation.code).toBe(left)
  })
})

// 3005 has no hint of its own and is recognised by the word 邀请码 in its message, so the present
// hint stays. 400 has neither, and leaves the field optional.
it.each([
  { code: 3001, msg: '请填写', hint: '请输入邀请码（必填）', left: 'ABCD1234' },
  { code: 3004, msg: '已过期', hint: '该邀请码已失效，请换一个', left: '' },
  { code: 3005, msg: '账号未通过邀请码激活', hint: '请输入邀请码', left: 'ABCD1234' },
  { code: 400, msg: '验证码错误', hint: undefined },
])('a login refused with $code and "$msg" asks for a code by "$hint"', ({ code, msg, hint, left }) => {
  const invitation = reactive(useInvitation())
  invitation.code = 'abcd1234'
  const isRefused = invitation.isRefused(new ApiError(msg, { data: { code, msg } }))
  expect(isRefused).toBe(hint !== undefined)
  expect(invitation.isRequired).toBe(isRefused)
  if (isRefused) expect(invitation).toMatchObject({ hint, code: left })
})
