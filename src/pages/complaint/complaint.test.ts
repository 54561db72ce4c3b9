/*
 * Checks the rules around a complaint: what a filing still lacks, how a record becomes a
 * conversation, which tenant a scanned code names, and how WeChat is bound to answers. The first
 * three are plain functions from input to result. The binding runs with the phone's sign-in mocked
 * and the service's answer set by `serve`, so each case decides what both of them say.
 */
import { describe, expect, it, vi } from 'vitest'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { ShellFailure } from '@/shell/failure'
import { phone } from '@/shell/phone'
import { bindFeedbackNotify, tenantOf } from './bindNotify'
import { missingIn, topicOf } from './filing'
import { readConversation } from './replies'

describe('a complaint', () => {
  const complete = { description: '昨晚的视频都失败了', contact: '13800138000', images: [] }

  // Each row spoils one field of a complete filing, so the message can come from that field alone.
  // 失败 has 2 characters: enough for an ordinary complaint, but below the 6 that blocked work
  // needs. 申诉 is just as short and passes because it asks for a review.
  it.each([
    { when: 'all is there', missing: '' },
    { when: 'only blanks are described', given: { description: '  ' }, missing: '请填写问题描述' },
    { when: 'a few words are enough', given: { description: '失败' }, missing: '' },
    {
      when: 'a few words say nothing about the blocked work',
      given: { description: '失败' },
      blocked: '1',
      missing: '请简单说明情况，便于我们核实',
    },
    { when: 'they ask for a review', given: { description: '申诉' }, blocked: '1', missing: '' },
    { when: 'nobody could answer', given: { contact: ' ' }, missing: '请填写联系方式' },
    { when: 'the contact is too short', given: { contact: '1' }, missing: '请输入有效的联系方式' },
  ])('lacks "$missing" when $when', ({ given, blocked = '', missing }) => {
    expect(missingIn({ ...complete, ...given }, topicOf({ blocked }))).toBe(missing)
  })
})

it('a conversation tells the time after each pause, and how a complaint has ended', () => {
  const reply = (minute: string, role = 'admin') => ({
    role,
    content: minute,
    created_at: `2026-05-20 09:${minute}:00`,
    created_at_format: `09:${minute}`,
  })
  // The first reply has none before it and gets a time. From 09:26 to 09:30 are 4 minutes, within
  // the pause of 5; from 09:30 to 09:36 are 6, so a time stands again. The status comes as text
  // and must still count as 3.
  const { messages } = readConversation({
    status: '3',
    created_at_format: '09:12',
    replies: [reply('26'), reply('30', 'user'), reply('36')],
  })
  expect(messages).toEqual([
    { from: 'system', text: '09:12 提交反馈' },
    { from: 'staff', text: '26', timeLine: '09:26' },
    { from: 'user', text: '30' },
    { from: 'staff', text: '36', timeLine: '09:36' },
    { from: 'system', text: '该反馈已完成，如有问题可继续回复' },
  ])
})

// `tid` in the scene wins over `tenant_id`, which fills in just where `tid` is absent. An
// unreadable `tid` such as "all" therefore gives 0 and not 5.
it.each([
  { query: { tenant_id: '5' }, tenant: 5 },
  { query: { tenant_id: '5', scene: 'from=web&tid=7' }, tenant: 7 },
  { query: { tenant_id: '5', scene: 'tid=all' }, tenant: 0 },
])('a scanned code with $query names tenant $tenant', ({ query, tenant }) => {
  expect(tenantOf(query as Record<string, string>)).toBe(tenant)
})

describe('binding WeChat to answers', () => {
  const wechat = vi.spyOn(phone, 'signInWithWechat')

  it.each([
    { when: 'it succeeds', answer: success({ data: { template_id: 'T1' } }), template: 'T1' },
    { when: 'only its id says so', answer: success({ ret: 500, id: 3 }), template: '' },
  ])('sends the code and finds template "$template" when $when', async ({ answer, template }) => {
    wechat.mockResolvedValue({ code: 'abc' })
    serve(answer)
    await expect(bindFeedbackNotify(5)).resolves.toBe(template)
    expect(sentRequests()[0]!.data).toEqual({ code: 'abc', tenant_id: 5 })
  })

  // The first two fail before anything is posted, so the refusal that is served does not show in
  // their messages. In the third the service's own words reach the user.
  it.each([
    {
      when: 'the user thinks better of it',
      identity: () => Promise.reject(new ShellFailure('signInWithWechat', 'cancel')),
      message: '微信登录失败，请检查网络后重试',
    },
    {
      when: 'WeChat gives no code',
      identity: async () => ({ openid: 'o' }),
      message: '获取微信登录凭证失败，请重试',
    },
    {
      when: 'the service refuses',
      identity: async () => ({ code: 'abc' }),
      message: '微信授权已失效',
    },
  ])('says "$message" when $when', async ({ identity, message }) => {
    wechat.mockImplementation(identity)
    serve(refuse(400, '微信授权已失效'))
    await expect(bindFeedbackNotify(5)).rejects.toThrow(message)
  })

  it('gives up when WeChat never answers', async () => {
    vi.useFakeTimers()
    wechat.mockReturnValue(new Promise(() => {}))
    // The expectation is attached before the clock moves. Otherwise the promise would reject with
    // nobody handling it yet.
    const binding = expect(bindFeedbackNotify(5)).rejects.toThrow('微信登录失败')
    await vi.advanceTimersByTimeAsync(15_000)
    await binding
    vi.useRealTimers()
  })
})
