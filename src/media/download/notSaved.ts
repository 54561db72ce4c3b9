import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { phone } from '@/shell/phone'
import { copyText } from '@/utils/copyText'
import { uiKit } from '@/utils/uiKit'

/** The phone keeps its album from the app. */
export const isAlbumClosed = (error: unknown) => /auth|permission|den(y|ied)/i.test(String(error))

/** Asks whether to open the phone's settings, where the album can be opened to the app. */
export async function offerSettings(question: ModalOptions) {
  const { confirm } = await dialogs.modal(question)
  if (confirm) await phone.openAppSettings().catch(() => uiKit.toast('请在系统设置里开启相册权限'))
}

export const copyLink = (url: string) => copyText(url, '链接已复制', 'success')

/** The user can still get the file in another way. */
export async function offerLink(url: string, content: string) {
  const { confirm } = await dialogs.modal({ title: '保存失败', content, confirmText: '复制链接' })
  if (confirm) await copyLink(url)
}

/** How saving several pictures has ended that nobody stopped; `done` when all are there. */
export function tellResult(
  saved: number,
  total: number,
  isAlbumClosed: boolean,
  done = `已保存 ${saved} 张到相册`,
) {
  if (isAlbumClosed) {
    const need = saved ? `已保存 ${saved} 张。保存剩余图片需要` : '保存图片需要'
    void dialogs.modal({
      title: '需要相册权限',
      content: `${need}访问您的相册，请开启相册权限后重试。（也可逐张打开图片后长按保存）`,
      showCancel: false,
      confirmText: '知道了',
    })
  } else if (saved === total) dialogs.toast({ title: done, icon: 'success' })
  else {
    const title = saved ? `已保存 ${saved} 张，${total - saved} 张失败` : '保存失败，请重试'
    dialogs.toast({ title, duration: 2500 })
  }
}
