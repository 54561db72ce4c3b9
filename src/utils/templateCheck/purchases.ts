import { reactive } from 'vue'
import { useUserStore } from '@/stores/user'
import type { PromptTemplateItem } from '@/utils/promptTemplates'

/** What each account has bought since the app started: a list that was loaded before does not tell it. */
const bought = reactive(new Set<string>())

/** Names the purchase of a template by the account that is signed in now. */
export const purchaseKey = ({ id }: PromptTemplateItem) => `${useUserStore().USERINFO?.id ?? ''}/${id}`

/** A yes or no of the service, which may send its numbers as text. */
export const isYes = (flag: unknown) => Boolean(flag) && flag !== '0'

export const isBought = (template: PromptTemplateItem) =>
  isYes(template.purchased) || bought.has(purchaseKey(template))

export const rememberPurchase = (key: string) => void bought.add(key)
