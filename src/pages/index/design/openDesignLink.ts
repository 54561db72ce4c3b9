import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'

/** Follows a link of the tenant, into the app or to the web. */
export async function openDesignLink(link: string) {
  if (link.startsWith('/pages/')) return pageNav.open(link)
  if (!/^https?:\/\//i.test(link) || device.openInBrowser(link)) return
  if (await uiKit.copy(link))
    await dialogs.modal({ title: '链接已复制', content: '请在浏览器中打开该链接', showCancel: false })
}
