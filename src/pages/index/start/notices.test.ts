/*
 * Checks that announcements shown once stay away after `markRead`, for that user only and within
 * the limit of what is remembered.
 */
import { expect, it } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { loadNotices, markRead } from './notices'

const titles = async () => (await loadNotices()).map(({ title }) => title)

it('what one user has read is new to another', async () => {
  const list = [
    { id: '1', title: '一次', popup_once: '1' },
    { id: 2, title: '每次', popup_once: 0 },
  ]
  serve(success({ list }))
  markRead(await loadNotices())
  expect(await titles()).toEqual(['每次'])
  // Another user id means another storage key, so nothing counts as read.
  useUserStore().setUserInfo({ id: 7 })
  expect(await titles()).toEqual(['一次', '每次'])
})

it('only the last 50 of more than 100 read announcements are remembered', async () => {
  const list = Array.from({ length: 101 }, (_, id) => ({ id, title: `${id}`, popup_once: 1 }))
  serve(success({ list }))
  markRead(await loadNotices())
  // Ids 51 to 100 are remembered; 0 to 50 make the 51 that come back.
  expect(await titles()).toHaveLength(51)
})
