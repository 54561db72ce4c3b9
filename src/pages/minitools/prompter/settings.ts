import { onUnmounted, reactive, watch } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { useUserStore } from '@/service/user'
import { onPageHide } from '@/shell/pages/hooks'
import { asNumber, asText } from '@/utils/values'
import { addDraft } from './drafts'
import { samples } from './script'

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

function settingsFrom(kept: Partial<PrompterSettings>): PrompterSettings {
  const { text, fontSize, speed, mirror, flipY, focusOn, themeKey, countdownOn } = kept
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

/** Who signs in has their script back. If they have begun another one, it waits among the drafts. */
function join(own: PrompterSettings, begun: PrompterSettings): PrompterSettings {
  if (begun.text === samples[0].text) return { ...begun, text: own.text }
  if (own.text && own.text !== begun.text) addDraft('', own.text)
  return begun
}

/** As the user left them; what they change is kept. */
export function usePrompterSettings(): PrompterSettings {
  const note = ownNote<PrompterSettings>('prompter_store_v1', { isOfPage: true, join })
  const settings = reactive(settingsFrom(note.read()))
  const textOf = () => JSON.stringify(settings)
  let kept = textOf()

  let waiting: ReturnType<typeof setTimeout> | undefined
  /** A page that nobody has touched must not replace what another tab has written. */
  function save() {
    clearTimeout(waiting)
    if (textOf() === kept) return
    kept = textOf()
    note.write({ ...settings })
  }
  function takeNewest() {
    if (textOf() !== kept) return
    Object.assign(settings, settingsFrom(note.read()))
    kept = textOf()
  }
  watch(settings, () => {
    clearTimeout(waiting)
    waiting = setTimeout(save, 500)
  })
  onPageHide(save)
  onUnmounted(() => clearTimeout(waiting))
  note.follow(takeNewest)
  watch(() => useUserStore().isOwner, takeNewest)
  return settings
}
