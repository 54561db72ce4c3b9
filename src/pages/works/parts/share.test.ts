/*
 * Counts how many cards `shareWork` tries to send when WeChat rejects every one of them, which
 * shows when it falls back from the mini-program to a plain link.
 */
import { expect, it, vi } from 'vitest'
import type { WebConfig } from '@/service/tenant/webconfig'
import { ShellFailure } from '@/shell/failure'
import { phone } from '@/shell/phone'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask } from '@/works/records'
import { shareWork } from './share'

/**
 * Without this id no mini-program card would be tried at all.
 */
const config = { miniapp_original_id: 'gh_1' } as WebConfig
const song = { project_code: 'music', audio_url: '/uploads/1.mp3' }

it.each([
  { when: 'WeChat refuses the mini-program', work: { image_url: '/a.webp' }, reason: 'outdated', cards: 2 },
  { when: 'the user thinks better of it', work: { image_url: '/a.webp' }, reason: 'cancel', cards: 1 },
  { when: 'a song has no picture for a mini-program', work: song, reason: 'outdated', cards: 1 },
])('offers $cards card(s) when $when', async ({ work, reason, cards }) => {
  // With WeChat present, a failure ends quietly and no link is copied.
  vi.spyOn(phone, 'hasWechat').mockReturnValue(true)
  // The reset clears the calls of the case before, so that each count starts at zero.
  const share = vi
    .spyOn(phone, 'shareToWechat')
    .mockReset()
    .mockRejectedValue(new ShellFailure('shareToWechat', reason))
  await shareWork(normalizeWorkItem(readTask({ id: 1, status: 'success', ...work })), config)
  expect(share).toHaveBeenCalledTimes(cards)
})
