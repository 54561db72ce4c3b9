import { computed, reactive, watch, watchEffect } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { useSound } from '@/media/sound/useSound'
import { askService } from '@/service/askService'
import { failureText, showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { onPageShow } from '@/shell/pages/hooks'
import { usePagedList } from '@/ui/list/usePagedList'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { isSavedAudio, listSize, loadVoices, synthesize, type VoiceItem, voiceKey } from './voices'

export interface VoiceSettings {
  /** Whose first voice is chosen while there is no choice; the public ones when not given. */
  first?: () => 'public' | 'own'
  /** The user's own list also holds the audios that they have saved. */
  savedAudios?: () => boolean
  /** Visitors may look at the voices and listen to them, too. */
  isOpen?: boolean
  /** Tells that a voice of the user's own can't speak yet, in place of the service's words. */
  tellSilence?: () => unknown
}

const sampleText = '你好，这是一段试听音频'

/**
 * The voices that a page offers, loaded when it is shown, and its choice among them: `form.voice` stays for as long as
 * that voice exists, and an empty one becomes the first voice. So a page that wants to begin anew empties it.
 */
export function useVoices(
  form: { voice: VoiceItem | null; speech?: { script?: string } | null },
  { first = () => 'public', savedAudios = () => false, isOpen = false, tellSilence }: VoiceSettings = {},
) {
  const user = useUserStore()
  const { withLogin } = useLoginGate()
  const whenAllowed = (go: () => unknown) => void (isOpen ? go() : withLogin(go))
  const sound = useSound()
  const listOf = (type: () => Parameters<typeof loadVoices>[0]) =>
    usePagedList(async () => ({ list: await loadVoices(type()) }), listSize)
  const publicList = listOf(() => 'public')
  const ownList = listOf(() => (savedAudios() ? 'liveportrait' : 'my'))

  const lists = {
    public: reactive(publicList),
    own: reactive({
      ...ownList,
      // Visitors have none. One whose login has just ended keeps their choice.
      state: computed(() => (user.TOKEN ? ownList.state.value : 'empty')),
      reload: async () => void (user.hasLogin() && (await ownList.reload())),
      items: computed(() => ownList.items.value.filter((voice) => savedAudios() || !isSavedAudio(voice))),
    }),
  }
  const find = (key: string) =>
    [...lists.public.items, ...lists.own.items].find((voice) => voiceKey(voice) === key)

  async function load() {
    await Promise.all([publicList.reload(), lists.own.reload()])
  }
  onPageShow(load)
  watch(
    () => user.TOKEN,
    () => {
      ownList.clear()
      void load()
    },
  )
  watch(savedAudios, () => lists.own.reload())

  const isLoaded = ({ state }: typeof ownList) => state.value === 'ready' || state.value === 'empty'
  function isGone(voice: VoiceItem) {
    if (isSavedAudio(voice) && !savedAudios()) return true
    // A list that is not there yet may hold it.
    return !find(voiceKey(voice)) && isLoaded(publicList) && isLoaded(ownList)
  }
  watchEffect(() => {
    // An earlier order names only the id.
    if (form.voice) form.voice = isGone(form.voice) ? null : (find(voiceKey(form.voice)) ?? form.voice)
    form.voice ??= lists[first()].items[0] ?? null
  })

  /** The one that will be chosen by itself is still on its way. */
  const isAwaited = () => !form.voice && lists[first()].state === 'loading'

  let awaitsNew = false
  /** A voice on its way will be the chosen one, unless the user decides on another in the meantime. */
  function awaitNew() {
    awaitsNew = true
  }
  function choose(voice: VoiceItem) {
    form.voice = voice
    awaitsNew = false
  }
  /** Answers whether it is the chosen one now. */
  function takeNew(voice: VoiceItem): boolean {
    const isWanted = awaitsNew
    if (isWanted) choose(voice)
    return isWanted
  }
  // Whoever has had a voice speak their words has decided on it.
  watch(
    () => form.speech?.script,
    (script) => {
      if (script !== undefined) awaitsNew = false
    },
  )

  /** Samples that the service has spoken, by voice. */
  const samples = new Map<string, string>()
  async function speakSample(voice_id: string) {
    const url = await synthesize(voice_id, sampleText, { speed: 1, volume: 50 })
    samples.set(voice_id, url)
    return url
  }
  /** Plays a sample of the voice, or ends it. */
  function toggleSample(voice: VoiceItem) {
    const { voice_id, audio_url, sample_url, preview_url } = voice
    const ready = voice_id ? samples.get(voice_id) || sample_url || preview_url : audio_url
    if (!ready && !voice_id) return uiKit.toast('该声音没有可试听的音频')
    const address = ready ? siteConfig.fullUrl(ready) : () => speakSample(voice_id!)
    const failed = '试听加载失败，请稍后重试'
    const isOwn = lists.own.items.some((own) => voiceKey(own) === voiceKey(voice))
    const tellRefusal = (error: unknown) =>
      // An ended login has a page in place of words.
      isOwn && tellSilence && failureText(error, failed) ? tellSilence() : showFailure(error, failed)
    whenAllowed(() => sound.toggle(voiceKey(voice), address, { failed, tellRefusal }))
  }

  /** Deletes one of the user's own. */
  async function remove(voice: VoiceItem) {
    const { id } = voice
    await askService('DigitalHuman.deleteCosyVoice', { id }, { verb: 'post' }).catch((error) => {
      // Another phone may have deleted it.
      void ownList.reload()
      throw error
    })
    if (sound.state.key === voiceKey(voice)) sound.stop()
    ownList.items.value = ownList.items.value.filter((voice) => voice.id !== id)
  }

  return { ...lists, whenAllowed, isAwaited, find, choose, awaitNew, takeNew, toggleSample, sound, remove }
}

export type Voices = ReturnType<typeof useVoices>
