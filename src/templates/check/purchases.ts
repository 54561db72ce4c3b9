import { reactive } from 'vue'
import { useUserStore } from '@/service/user'
import { isYes } from '@/utils/values'

interface Template {
  id?: number | string
  purchased?: unknown
}

/** What each account has bought since the app started: a list that was loaded before does not tell it. */
const bought = reactive(new Set<string>())

/** Names the purchase of a template by the account that is signed in now. */
export const purchaseKey = ({ id }: Template) => `${useUserStore().USERINFO?.id ?? ''}/${id}`

export const isBought = (template: Template) => isYes(template.purchased) || bought.has(purchaseKey(template))

export const rememberPurchase = (key: string) => void bought.add(key)
