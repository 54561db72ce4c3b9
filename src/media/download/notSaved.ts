import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { phone } from '@/shell/phone'
import { copyText } from '@/utils/copyText'
import { uiKit } from '@/utils/uiKit'
import type { DownloadKind } from './saveMedia'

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

/** Pictures are counted in sheets. */
export const countOf = (files: number | string, kind: DownloadKind) =>
  `${files} ${kind === 'image' ? '张' : '个'}`

/** How saving several files has ended that nobody stopped; `done` when all are there. */
export function tellResult(
  saved: number,
  total: number,
  isAlbumClosed: boolean,
  kind: DownloadKind,
  done = `已保存 ${countOf(saved, kind)}到相册`,
) {
  if (isAlbumClosed) {
    const [what, each] = kind === 'image' ? ['图片', '逐张'] : ['视频', '逐个']
    const need = saved ? `已保存 ${countOf(saved, kind)}。保存剩余${what}需要` : `保存${what}需要`
    void dialogs.modal({
      title: '需要相册权限',
      content: `${need}访问您的相册，请开启相册权限后重试。（也可${each}打开${what}后长按保存）`,
      showCancel: false,
      confirmText: '知道了',
    })
  } else if (saved === total) dialogs.toast({ title: done, icon: 'success' })
  else {
    const title = saved
      ? `已保存 ${countOf(saved, kind)}，${countOf(total - saved, kind)}失败`
      : '保存失败，请重试'
    dialogs.toast({ title, duration: 2500 })
  }
}
