import { shallowRef } from 'vue'
import { askRecord } from '@/service/askService'
import { asNumber, asText } from '@/utils/values'

/** Whether the account is restricted, and its conversation about that. */
export interface BanNotice {
  isBanned: boolean
  reason: string
  unread: number
  repliedAt: string
  /** There is something to show: a restriction, or a conversation about an earlier one. */
  isKnown: boolean
}

export function useBanNotice() {
  const notice = shallowRef<BanNotice>()

  /** Without an answer, what is known stays. */
  async function load() {
    const answer = await askRecord('Tenant.banNotice').catch(() => undefined)
    if (!answer) return
    const isBanned = Number(answer.banned) === 1
    const unread = asNumber(answer.unread)
    notice.value = {
      isBanned,
      reason: asText(answer.reason),
      unread,
      repliedAt: asText(answer.last_reply_at),
      isKnown: isBanned || unread > 0 || asNumber(answer.ticket_id) > 0,
    }
  }
  return { notice, load }
}
