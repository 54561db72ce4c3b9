import { computed, ref, shallowRef } from 'vue'
import { useAsked } from '@/service/useAsked'
import type { BoardKind, Channel } from './boards'

/** The topics of one channel at a time. Topics of another one can be seen while the next load, but not opened. */
export function useBoard(kind: BoardKind) {
  const channels = shallowRef(kind.channels)
  const chosen = ref(kind.channels[0]!.key)
  const channel = computed(() => channels.value.find(({ key }) => key === chosen.value) ?? channels.value[0]!)
  const { answer, isLoading, fault, load } = useAsked(kind.load, '网络异常，请稍后重试')

  const isOwn = computed(() => answer.value?.channel === chosen.value)
  const topics = computed(() => (isOwn.value || isLoading.value ? (answer.value?.topics ?? []) : []))
  const time = ref('')

  async function loadBoard() {
    await load(channel.value)
    showTime()
  }
  /** A board without a time leaves the last one standing. */
  function showTime() {
    if (isOwn.value) time.value = answer.value!.time || (kind.keepsRows ? time.value : '')
  }

  async function choose(key: string) {
    if (key === chosen.value) return
    chosen.value = key
    const known = kind.recall?.(channel.value)
    if (known || !kind.keepsRows) answer.value = known
    showTime()
    await loadBoard()
  }

  async function start() {
    answer.value = kind.recall?.(channel.value)
    showTime()
    void loadBoard()
    const own = await kind.loadChannels?.().catch((): Channel[] => [])
    if (!own?.length) return
    channels.value = own
    if (!own.some(({ key }) => key === chosen.value)) await choose(own[0]!.key)
  }
  void start()

  return { channels, channel, topics, time, isOwn, isLoading, fault, choose, reload: loadBoard }
}
