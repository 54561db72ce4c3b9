import { askService } from '@/service/askService'
import { mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { openPage } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'
import type { Fields } from '@/utils/values'

/** Files a template for review, or changes one that has an `id`. */
export async function sendProposal(read: () => Fields | Promise<Fields>) {
  const isNew = await withLoading('提交中...', async ({ letGo }) => {
    letGo()
    const proposal = await read()
    const method = proposal.id ? 'TemplateLevel.userUpdate' : 'TemplateLevel.userUpload'
    await askService(method, proposal, { verb: 'post', timeout: 60_000 })
    return !proposal.id
  })
  uiKit.toast(isNew ? '已提交，等待审核' : '已保存，等待审核', 'success')
}
/** A change can be sent again, as often as it takes. */
export function tellFailure(error: unknown, isNew = true) {
  if (mayHaveRun(error) && isNew) void tellLost()
  else showFailure(error, '提交失败')
}

/** Says that the answer was lost, and leads to the user's templates. Sent again at once, it could stand there twice. */
export async function tellLost() {
  const { confirm } = await dialogs.modal({
    title: '提交结果未知',
    content: '网络中断，模板可能已提交，请先到“我的模板”中查看',
    confirmText: '我的模板',
    cancelText: '关闭',
  })
  if (confirm) openPage('/pages/user/my-templates')
}
