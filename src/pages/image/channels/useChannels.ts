/*
 * Holds the tenant's configuration and derives the offered channels and the cost from it. When the
 * offer changes, the form's channel is corrected at once.
 */
import { computed, shallowRef, watch } from 'vue'
import { apiClient } from '@/service/http'
import { type Fields, isRecord } from '@/utils/values'
import { channelsIn, type ChannelForm, costOf } from './channels'

/** What the tenant offers and asks for. Until that is known, the usual channels and prices stand. */
export function useChannels(form: ChannelForm) {
  const config = shallowRef<Fields>()
  const channels = computed(() => channelsIn(config.value ?? {}))
  const cost = computed(() => costOf(form, config.value ?? {}))

  // A failed request or an odd answer leaves the last known configuration in place.
  async function readConfig() {
    const options = { silent: true, timeout: 15_000 }
    const answer = await apiClient.get('ImageGenerate/config', {}, options).catch(() => undefined)
    if (isRecord(answer?.data)) config.value = answer.data
  }
  // Asks only while nothing is known, so a failed attempt is repeated on the next call.
  const loadConfig = async () => void (config.value || (await readConfig()))

  // Runs synchronously, so form.type is already corrected when loadConfig resolves and its caller
  // compares the channel.
  watch(
    channels,
    (offered) => {
      if (!offered.some(({ value }) => value === form.type)) form.type = offered[0]!.value
    },
    { flush: 'sync', immediate: true },
  )
  return { config, channels, cost, loadConfig, readConfig }
}
