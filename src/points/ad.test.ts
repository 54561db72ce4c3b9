import { describe, expect, it, vi } from 'vitest'
import { dialogs } from '@/shell/dialogs'
import { localStore } from '@/utils/localStore'
import { loadAdSettings, parseAdRewardStatus, parseAdSettings, showNoAdModal } from './ad'

describe('the points for an ad', () => {
  it.each([
    [{ ad_reward_points: '30' }, 30],
    [{ ad_reward_points: '0' }, 15],
    [undefined, 15],
  ])('settings %j give %i', (settings, points) => {
    // The text '0' is no positive number, so it gives 15 just as missing settings do.
    expect(parseAdSettings(settings).rewardPoints).toBe(points)
  })

  it.each([
    [{ next_points: '25' }, 25],
    [{ next_points: 0 }, 20],
    [{}, 20],
  ])('the status %j gives %i', (status, points) => {
    // The 20 comes from the caller and wins over the built-in 15.
    expect(parseAdRewardStatus(status, 20).points).toBe(points)
  })

  it('come from the last start when the service cannot be reached', async () => {
    localStore.set('WEBCONFIG', { wx_rewarded_video_ad_id: 'u1', ad_reward_points: 40 })
    const client = { get: () => Promise.reject(new Error('offline')) }
    expect(await loadAdSettings(client)).toMatchObject({ adUnitId: 'u1', rewardPoints: 40 })
  })
})

it('an ad can be watched unless the service says no', () => {
  expect(parseAdRewardStatus({}).canWatch).toBe(true)
  // Only an undefined can_watch counts as yes.
  expect(parseAdRewardStatus({ can_watch: 0 }).canWatch).toBe(false)
})

it('without an ad the user can buy points', async () => {
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: true, text: '' })
  const recharge = vi.fn()
  await showNoAdModal('load_failed', recharge)
  expect(modal.mock.lastCall![0].title).toBe('广告加载失败')
  expect(recharge).toHaveBeenCalledOnce()
})
