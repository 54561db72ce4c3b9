import { watch } from 'vue'
import { useShortage } from '@/points/useShortage'
import { useUserStore } from '@/service/user'
import { useSpeech } from '../voice/useSpeech'
import { useAssistantStore } from './assistant'
import { chatCost, fetchChatCost } from './useChatCost'
import type { Round } from './round'

const lacksPoints = ({ errorCode, outcome, reply }: Round) =>
  errorCode === 402 || (outcome === 'failed' && reply.includes('积分不足'))

/**
 * For the page: tells when an answer, or its reading, fails for want of points, and leads to more. Both can then be asked
 * for again.
 */
export function useChatShortage() {
  const store = useAssistantStore()
  const user = useUserStore()
  const { shortage, offerPoints, buyPoints } = useShortage()

  watch(
    () => store.running,
    async (_, ended) => {
      if (!ended || !lacksPoints(ended)) return
      await Promise.all([fetchChatCost(), user.getUserBalance()])
      offerPoints(chatCost.chatCost)
    },
  )
  watch(useSpeech().shortages, async () => {
    await Promise.all([fetchChatCost(), user.getUserBalance()])
    offerPoints(chatCost.ttsCost)
  })
  return { shortage, buyPoints }
}
