import type { apiClient } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { localStore } from '@/utils/localStore'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'

/** Points for watching an ad. No ad platform is connected: whoever asks for an ad gets the reward at once. */
export interface RewardedAdOptions {
  adUnitId?: string
  onReward?: (isGranted: boolean) => void
  /** "error", "load_failed" or another reason. */
  onUnavailable?: (reason: string) => void
  onCancel?: () => void
  onSettled?: () => void
}

const positive = (value: unknown, otherwise: number) => {
  const number = asNumber(value)
  return number > 0 ? number : otherwise
}

export function showRewardedAd({ onReward, onSettled }: RewardedAdOptions = {}) {
  console.info('[ad] 当前端不支持激励视频，直接兜底发奖')
  onReward?.(true)
  try {
    onSettled?.()
  } catch (error) {
    console.error('[ad]', error)
  }
  return { show() {} }
}

/** Reads the tenant's settings or its public configuration. */
export const parseAdSettings = (settings?: Fields | null) => ({
  adUnitId: asText(settings?.wx_rewarded_video_ad_id),
  rewardPoints: positive(settings?.ad_reward_points, 15),
  overflowPoints: 0,
  payEnabled: 0,
})
export type AdSettings = ReturnType<typeof parseAdSettings>

export const parseAdRewardStatus = (status?: Fields | null, defaultPoints = 15) => ({
  points: positive(status?.next_points, positive(defaultPoints, 15)),
  stage: asText(status?.stage) || 'base',
  canWatch: status?.can_watch === undefined || Boolean(status.can_watch),
  overflowClosed: Boolean(status?.overflow_closed),
})
export type AdRewardStatus = ReturnType<typeof parseAdRewardStatus>

/** Without the service, the settings of the last start count. */
export async function loadAdSettings(client: Pick<typeof apiClient, 'get'>): Promise<AdSettings> {
  try {
    const { data } = await client.get('Tenant.GetPublicInfo', {}, { silent: true })
    return parseAdSettings(data)
  } catch {
    return parseAdSettings(asRecord(localStore.get('WEBCONFIG')))
  }
}

/** Whether this client may sell points. */
export const canRecharge = () => true

export async function showNoAdModal(reason: string, recharge?: () => unknown) {
  const hasFailed = reason === 'error' || reason === 'load_failed'
  const { confirm } = await dialogs.modal({
    title: hasFailed ? '广告加载失败' : '暂无广告',
    content: hasFailed
      ? '广告加载失败，请稍后再试或充值积分继续使用。'
      : '当前暂无可用的激励视频广告，您可以选择充值积分继续使用。',
    confirmText: '去充值',
    cancelText: '取消',
  })
  if (confirm) recharge?.()
}
