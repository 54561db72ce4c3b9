/*
 * Lets the user earn points by watching an ad. `watchAd` reads the settings and today's status,
 * closes the popup and starts the ad; its callbacks then ask for the reward, offer a recharge or
 * end the loading state. `isLoading` spans all of this, so a second tap starts nothing.
 */
import { ref } from 'vue'
import { apiClient } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { events } from '@/shell/events'
import { uiKit } from '@/utils/uiKit'
import { parseAdRewardStatus, parseAdSettings, showNoAdModal, showRewardedAd } from './ad'

const platform = 'wechat'

/** Points for watching an ad, offered when a job costs more than the user has. */
export function useAdReward(actions: { close(): void; recharge(): void }) {
  const adPoints = ref(15)
  const isLoading = ref(false)

  async function watchAd() {
    if (isLoading.value) return uiKit.toast('广告正在加载中，请稍候')
    isLoading.value = true
    // Each request catches its own failure, so one that fails leaves the other's answer usable and
    // the parsers get undefined.
    const [settings, status] = await Promise.all([
      apiClient.get('Tenant.getSettings').catch(() => undefined),
      apiClient.get('Tenant.getAdRewardStatus', { platform }).catch(() => undefined),
    ])
    const { adUnitId, rewardPoints } = parseAdSettings(settings?.data)
    adPoints.value = parseAdRewardStatus(status?.data, rewardPoints).points
    // Only a clear no stops here. When the status cannot be read, the ad is still offered.
    if (status?.code === 200 && status.data?.can_watch === false) {
      uiKit.toast(`今日观看广告奖励次数已达上限（${status.data.daily_limit} 次）`)
      // No ad was started, so `onSettled` will not do this.
      isLoading.value = false
      return
    }
    actions.close()
    showRewardedAd({
      adUnitId,
      onReward: reward,
      onCancel: () => uiKit.toast('已取消观看'),
      onUnavailable: (reason) => showNoAdModal(reason, actions.recharge),
      onSettled: () => (isLoading.value = false),
    })
  }

  async function reward(isGranted: boolean) {
    try {
      const { code, msg, data } = await apiClient.post(
        'Tenant.rewardAdPoints',
        { platform },
        { silent: true },
      )
      if (code !== 200 || !data) return uiKit.toast(msg || '积分奖励失败')
      uiKit.toast(`${isGranted ? '已赠送' : '获得'} ${data.reward_points} 积分！`)
      // Makes each mounted `useBalance` read the balance again.
      events.emit('points:changed')
    } catch (error) {
      showFailure(error, '积分奖励失败')
    }
  }
  return { adPoints, watchAd }
}
