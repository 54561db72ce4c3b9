import { onUnmounted, reactive, watch } from 'vue'
import { useUserStore } from '@/service/user'
import { onPageHide } from '@/shell/pages/hooks'
import { storage } from '@/shell/storage'
import { asNumber, asRecord, asText } from '@/utils/values'
import { addDraft } from './drafts'
import { samples } from './script'

const key = 'prompter_store_v1'

/** The script and how it is shown. */
export interface PrompterSettings {
  text: string
  /** In units of which 750 fill the width of a page. */
  fontSize: number
  /** Pixels in a twentieth of a second. */
  speed: number
  /** For glass in front of a camera, which mirrors the text. */
  mirror: boolean
  flipY: boolean
  /** The text fades towards the edges of the screen. */
  focusOn: boolean
  themeKey: string
  countdownOn: boolean
}

const stored = () => asRecord(storage.get(key))

function readSettings(): PrompterSettings {
  const { text, fontSize, speed, mirror, flipY, focusOn, themeKey, countdownOn } = stored()
  return {
    text: asText(text) || samples[0].text,
    fontSize: asNumber(fontSize) || 56,
    speed: asNumber(speed) || 4,
    mirror: mirror === true,
    flipY: flipY === true,
    focusOn: focusOn !== false,
    themeKey: asText(themeKey) || 'dark',
    countdownOn: countdownOn !== false,
  }
}

/** As the user left them; what they change is kept. A visitor neither sees nor replaces the words of the last account. */
export function usePrompterSettings(): PrompterSettings {
  const user = useUserStore()
  const settings = reactive(readSettings())
  if (!user.isOwner) settings.text = samples[0].text

  let waiting: ReturnType<typeof setTimeout> | undefined
  function save() {
    clearTimeout(waiting)
    storage.set(key, user.isOwner ? settings : { ...settings, text: stored().text })
  }
  watch(settings, () => {
    clearTimeout(waiting)
    waiting = setTimeout(save, 500)
  })
  onPageHide(save)
  onUnmounted(() => clearTimeout(waiting))

  /** Who signs in has their script back. If they have begun another one, it waits among the drafts. */
  watch(
    () => user.isOwner,
    (isOwner) => {
      const script = asText(stored().text)
      if (!isOwner || !script || script === settings.text) return
      if (settings.text === samples[0].text) settings.text = script
      else addDraft('', script)
    },
  )
  return settings
}
