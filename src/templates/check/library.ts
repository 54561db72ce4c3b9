import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { withLoading } from '@/shell/dialogs/loading'
import type { PromptTemplateItem } from '../promptTemplates'
import { agreesToPrice, isForMembers, isSold, openGate, pointsOf, useNow } from './gate'
import { isBought } from './purchases'
import { readAnew } from './templateUse'

/**
 * The template library's own gate. It asks before each template that is sold, also before the user's own and those
 * that cost 0, and leaves it to the service whether the points suffice. A login on the way ends it.
 */
export async function checkLibraryTemplate(template: PromptTemplateItem, next: () => void) {
  if (!isForMembers(template) && (!isSold(template) || isBought(template))) return next()
  await openGate(() => passLibraryGate(template), next, openLogin)
}

async function passLibraryGate(template: PromptTemplateItem): Promise<number | undefined> {
  const isSignedIn = useUserStore().hasLogin()
  let price = 0
  if (isSold(template)) {
    const current = isSignedIn ? await readNow(template) : template
    if (isBought(current)) return 0
    price = pointsOf(current)
    if (!(await agreesToPrice(price))) return undefined
  }
  if (isSignedIn) return useNow(template, price, { offersMembership: false })
  openLogin()
  return undefined
}

/** What the user is asked to pay must be what the service will charge. */
const readNow = async (template: PromptTemplateItem) =>
  (await withLoading('加载中...', () => readAnew(template))).current
