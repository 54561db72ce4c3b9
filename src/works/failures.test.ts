/*
 * Checks how a failure reason becomes words for the user, and when a work counts as blocked by its
 * flags or its reason.
 */
import { expect, it } from 'vitest'
import { friendlyWorkError, isBlocked, isUnmappedWorkError } from './failures'
import { readTask } from './records'

// Order decides where several patterns fit: "gateway timeout" meets the timeout entry before the
// server one, and the socket text meets "connect" with "fail" before "failed" with "create".
it.each([
  ['gateway timeout, status 504', '请求超时，请稍后重试'],
  ['error 500', '服务异常，请稍后重试'],
  ['connect failed: could not create socket', '网络连接失败，请检查网络后重试'],
  ['Failed to create the\nvideo', '生成失败，请稍后重试'],
  ['insufficient credit', '额度不足，请联系客服'],
  ['flagged by Green Net', '提示词包含不合规内容，请修改后重试'],
  ['', ''],
])('tells the user what "%s" means', (reason, text) => {
  expect(friendlyWorkError(reason)).toBe(text)
  expect(isUnmappedWorkError(reason)).toBe(false)
})

it('shows an unforeseen reason as it is', () => {
  expect(friendlyWorkError('参考图太小')).toBe('参考图太小')
  expect(isUnmappedWorkError('参考图太小')).toBe(true)
})

// The reason is only read on a failed work, so "unsafe" on a success blocks nothing.
it.each([
  [{ is_blocked: '1' }, true],
  [{ output_audit_status: 'block' }, true],
  [{ status: 'failed', error_msg: 'Unsafe image' }, true],
  [{ status: 'success', error_msg: 'unsafe' }, false],
  [{ status: 'failed', error_msg: '参考图太小' }, false],
])('%j is blocked: %s', (fields, blocked) => {
  expect(isBlocked(readTask(fields))).toBe(blocked)
})
