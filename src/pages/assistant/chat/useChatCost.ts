import { computed, reactive } from 'vue'
import { roundPoints } from '@/points/points'
import { askRecord } from '@/service/askService'
import { hasLoginEnded } from '@/service/http'
import { events } from '@/shell/events'
import { asNumber, isYes } from '@/utils/values'
import { isSpoken } from '../voice/isSpoken'

/** What the assistant costs, and the user's points as last known. */
export const chatCost = reactive({
  /** Points for one answer. */
  chatCost: 0,
  /** Points for reading one aloud. */
  ttsCost: 0,
  chatFree: false,
  ttsFree: false,
  balance: 0,
  /** False until the service has told all this. */
  loaded: false,
})

/** A question is paid when it is sent, and so is reading its answer aloud. Empty while it is free, or not known. */
export const questionCost = computed(() => {
  const { loaded, chatFree, ttsFree, ttsCost } = chatCost
  const answer = !chatFree && `回答 ${chatCost.chatCost} 积分`
  const speaking = isSpoken.value && !ttsFree && `朗读 ${ttsCost} 积分`
  return loaded ? [answer, speaking].filter(Boolean).join('，') : ''
})

let reading: Promise<void> | undefined

/** Never fails: what is known stays. Callers at the same time share one request. */
export function fetchChatCost(): Promise<void> {
  reading ??= read()
    .catch((error: unknown) => {
      if (!hasLoginEnded(error)) console.warn('[助手] 价格未更新', error)
    })
    .finally(() => (reading = undefined))
  return reading
}

async function read() {
  const answer = await askRecord('AIAssistant.getChatCost', {}, { verb: 'post' })
  const costs = { chatCost: asNumber(answer.chat_cost), ttsCost: asNumber(answer.tts_cost) }
  Object.assign(chatCost, costs, {
    chatFree: isYes(answer.chat_free ?? costs.chatCost <= 0),
    ttsFree: isYes(answer.tts_free ?? costs.ttsCost <= 0),
    balance: asNumber(answer.balance),
    loaded: true,
  })
}

/** The service has charged for an answer. */
export function notePayment(points: number) {
  chatCost.balance = Math.max(0, roundPoints(chatCost.balance - points))
  events.emit('points:changed')
}
