import { defineStore } from 'pinia'
import { computed, ref, shallowReactive, shallowRef } from 'vue'
import type { Conversation } from './conversations'
import type { Round } from './round'

/** The conversation in view. It lives on when the page is left, and so does the round that is running. */
export const useAssistantStore = defineStore('assistant', () => {
  /** Made by the phone with the first question; empty until then. */
  const conversationId = ref('')
  /** Oldest first. */
  const rounds = shallowReactive<Round[]>([])
  /** The one that is being asked or answered. There is never a second one, in whatever conversation. */
  const running = shallowRef<Round>()
  const conversations = shallowRef<Conversation[]>([])

  /** Switches of the input bar. */
  const searches = ref(false)
  const isCreative = ref(false)

  function show(id: string, list: Round[]) {
    conversationId.value = id
    rounds.splice(0, rounds.length, ...list)
  }
  const remove = (round: Round) => {
    const place = rounds.indexOf(round)
    if (place >= 0) rounds.splice(place, 1)
  }

  return {
    conversationId,
    rounds,
    running,
    conversations,
    searches,
    isCreative,
    isEmpty: computed(() => rounds.length === 0),
    show,
    remove,
  }
})
