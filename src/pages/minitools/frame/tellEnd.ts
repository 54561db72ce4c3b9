import { type Page, pageStack } from '@/shell/pages'
import { uiKit } from '@/utils/uiKit'
import type { BilledTool } from './useToolboxBilling'

/** Tells whoever has left a tool at work how it has ended. On the tool's page, only the first part is news. */
export function tellEnd({ toolName }: BilledTool, { route }: Page, words = '已完成，可返回查看') {
  const isBack = pageStack.top?.route === route
  uiKit.toast(`「${toolName}」${isBack ? words.split('，')[0] : words}`)
}
