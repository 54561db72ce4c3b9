import { computed, type ComputedRef } from 'vue'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { copyText } from '@/utils/copyText'
import { siteConfig } from '@/utils/site'

export interface MenuEntry {
  /** Undefined until the tenant has told it. */
  name?: string
  icon: string
  /** The page that it opens, or what it does. */
  action: string | (() => unknown)
  /** Signed out, it leads to the login first. */
  needsLogin?: boolean
  /** Reviewers of an app store do not meet it. */
  isHiddenInReview?: boolean
  /** At the right end. */
  extra?: string
  /** The tenant has yet to tell whether it is there; until then it keeps its place. */
  isPending?: boolean
}

/** Where users of the tenant find the service on a computer. */
export function desktopAddress(ownAddress?: string): string {
  const code = siteConfig.tenantCode()
  return ownAddress || siteConfig.domain + (code ? `/tenant/home.html?t=${code}` : '')
}

interface Sheets {
  openWatermark(): void
  openRedeem(): void
}

/** The entries of the user centre, in groups of what belongs together. `isWaiting`: the tenant may soon tell more. */
export function useMenu(
  tutorial: () => string | undefined,
  isWaiting: () => boolean,
  sheets: Sheets,
): ComputedRef<MenuEntry[][]> {
  const config = useWebConfigStore()

  return computed(() => {
    const address = desktopAddress(config.WEBCONFIG?.pc_domain)
    // Until the tenant has told, it may be under review.
    const isReview = !config.WEBCONFIG || Number(config.WEBCONFIG.is_review) === 1
    const needsLogin = true
    const isHiddenInReview = true

    const groups: MenuEntry[][] = [
      [
        { name: tutorial(), icon: 'ri-book-open-line', action: '/pages/user/my-page' },
        {
          name: '推广赚钱',
          icon: 'ri-hand-coin-line',
          action: '/pages/dealer/index',
          needsLogin,
          isHiddenInReview,
        },
        { name: '我的素材', icon: 'ri-folder-image-line', action: '/pages/asset/index', needsLogin },
        { name: '水印设置', icon: 'ri-drop-line', action: sheets.openWatermark, needsLogin },
        {
          name: '信息授权',
          icon: 'ri-shield-user-line',
          action: '/pages/user/biometric-consent',
          needsLogin,
        },
      ],
      [
        { name: '会员充值', icon: 'ri-vip-crown-line', action: '/pages/plans/index', needsLogin },
        { name: '我的积分', icon: 'ri-file-list-3-line', action: '/pages/bill/point', needsLogin },
        { name: '我的模板', icon: 'ri-layout-masonry-line', action: '/pages/user/my-templates' },
        { name: '卡密激活', icon: 'ri-key-2-line', action: sheets.openRedeem, needsLogin, isHiddenInReview },
      ],
      [
        { name: '账号管理', icon: 'ri-user-settings-line', action: '/pages/user/account-manage', needsLogin },
        {
          name: '电脑端',
          icon: 'ri-computer-line',
          action: () => copyText(address, '复制成功', 'success'),
          needsLogin,
          extra: address,
        },
        { name: '联系客服', icon: 'ri-customer-service-2-line', action: '/pages/user/customer' },
        { name: '意见反馈', icon: 'ri-feedback-line', action: '/pages/complaint/index', needsLogin },
      ],
    ]
    const isUnknown = ({ name, isHiddenInReview }: MenuEntry) =>
      name === undefined || (isHiddenInReview && !config.WEBCONFIG)
    return groups.map((group) =>
      group
        .map((entry) => ({ ...entry, isPending: isWaiting() && isUnknown(entry) }))
        .filter(
          ({ isPending, name, isHiddenInReview }) => isPending || (name && !(isReview && isHiddenInReview)),
        ),
    )
  })
}
