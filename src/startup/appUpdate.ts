import type { WebConfig } from '@/service/tenant/webconfig'
import { app } from '@/shell/app'
import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { pause } from '@/utils/pause'
import { siteConfig } from '@/utils/site'

let isOpen = false

/** Offers a newer version of the app, where one can be installed. */
export async function checkAppUpdate(config: Partial<WebConfig>) {
  const { app_update_enabled, app_version_code, app_version_name, app_update_url, app_update_desc } = config
  const isNewer = Number(app_version_code ?? 0) > app.version.code
  if (!app.canUpdate || app_update_enabled !== 1 || !isNewer || isOpen) return

  const isForced = config.app_force_update === 1
  isOpen = true
  let confirmed = false
  do {
    const answer = await dialogs.modal({
      title: '发现新版本',
      content: app_update_desc || `发现新版本 ${app_version_name ?? ''}，建议立即更新`,
      confirmText: '立即更新',
      cancelText: '暂不更新',
      showCancel: !isForced,
    })
    confirmed = answer.confirm
    if (isForced && !confirmed) await pause(500)
  } while (isForced && !confirmed)
  isOpen = false

  if (!confirmed || !app_update_url) return
  // A store has addresses of its own kind. A path would lead into the app itself.
  const isAddress = /^[a-z][\w+.-]*:/i.test(app_update_url)
  device.openInBrowser(isAddress ? app_update_url : siteConfig.fullUrl(app_update_url))
  if (isForced) setTimeout(app.quit, 1000)
}
