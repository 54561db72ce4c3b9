import { ApiError, loginEnded } from '@/service/http'
import { useUserStore } from '@/service/user'
import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'

/**
 * Nobody pays more than they have read without being asked. Either price is undefined while nobody knows it; `verb` says
 * what the points, or the creation counts, are for.
 */
export async function agreesTo(
  price: number | undefined,
  promised = 0,
  { verb = '提交', isInCounts = false } = {},
): Promise<boolean> {
  if (price !== undefined && price <= promised) return true
  // Whoever has to sign in again first finds the price then.
  if (price === undefined && !useUserStore().hasLogin()) throw loginEnded()
  if (price === undefined && (await device.networkType()) === 'none')
    throw new ApiError('设备未连接网络，请检查网络设置')
  const things = isInCounts ? '创作次数' : '积分'
  const { confirm } = await dialogs.modal({
    title: `确认${things}`,
    content:
      price === undefined
        ? `暂时查不到本次价格，${verb}后按服务的实际价格扣除${things}。确定${verb}吗？`
        : `本次需要消耗 ${price} ${isInCounts ? '次' : ''}${things}，确定${verb}吗？`,
    confirmText: `确定${verb}`,
    cancelText: '取消',
  })
  return confirm
}
