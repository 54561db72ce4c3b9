/*
 * Checks what clearing the cache removes, what it keeps and what the user is asked. The dialog's
 * answer is set through `answer`, and the storage is compared by its keys afterwards. Fake timers
 * hold back the delayed opening of the user centre.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { modal, toast } from '@/service/http/testing'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { cacheSize, clearAppCache, sizeText } from './appCache'

const answer = (confirm: boolean) => modal.mockResolvedValue({ confirm, text: '' })
beforeEach(() => {
  vi.useFakeTimers()
  answer(true)
})

it('names what goes, and takes preferences along, but neither the login nor what was written or paid for', async () => {
  // `localStore` puts `KEY_BOT_` before each name, as the list of remaining keys shows.
  const kept = ['TOKEN', 'USERINFO', 'OWNER', 'PRIVACY_POLICY_AGREED', 'TENANT_CODE', 'PID', 'WEBCONFIG']
  for (const key of kept) localStore.set(key, 'x')
  localStore.set('certificate', { url: 'https://a.b/photo.jpg', owner: '1' })
  localStore.set('BIOMETRIC_CONSENT_AGREED', true)
  storage.set('jimeng_user_prefs', '{}')
  // Sizes are taken from the JSON text: 1534 letters and two quotes make 1536, which is 1.5KB.
  storage.set('asset_groups', 'x'.repeat(1534))
  storage.set('_CRASH_LOG', [])

  expect(await clearAppCache()).toBe(true)
  const [question] = modal.mock.calls[0]!
  // The empty log is two characters of JSON, hence 0.0KB. No page jumps are stored, so that group
  // is missing and the numbers close up.
  expect(question.content).toContain('1. 首页装修 & 界面样式（1.5KB）\n2. 临时数据 & 日志（0.0KB）\n')
  expect(question.content).toContain('偏好设置也会清除。\n登录状态、草稿和已付费的内容等将保留')
  expect(storage.keys().sort()).toEqual([...kept, 'certificate'].map((key) => `KEY_BOT_${key}`).sort())
  expect(localStore.get('BIOMETRIC_CONSENT_AGREED')).toBeNull()
  expect(cacheSize()).toBe('')
})

it.each([
  { when: 'there is nothing that the question could name', key: 'jimeng_user_prefs', asks: 0 },
  { when: 'the user thinks better of it', key: 'miniapp_style', asks: 1 },
])('removes nothing when $when', async ({ key, asks }) => {
  answer(false)
  storage.set(key, 'x')
  expect(await clearAppCache()).toBe(false)
  expect(modal).toHaveBeenCalledTimes(asks)
  // The toast stands in for the question: one appears where the other does not.
  expect(toast).toHaveBeenCalledTimes(1 - asks)
  expect(storage.keys()).toEqual([key])
})

it.each([
  [0, '0KB'],
  [1536, '1.5KB'],
  [1_572_864, '1.5MB'],
])('%i bytes are %s', (bytes, text) => {
  expect(sizeText(bytes)).toBe(text)
})
