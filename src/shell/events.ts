export interface PickerOption {
  key: 'image' | 'video' | 'camera' | 'asset'
  label: string
  hint?: string
}

/** An upload field asks its page to show where the user can take media from. */
export interface ShowPickerRequest {
  /** The field that asks. */
  instanceId: string
  allowVideo: boolean
  onlyVideo: boolean
  options: PickerOption[]
}

export interface PickerSelection {
  key: PickerOption['key']
  /** Without one, every field of the page answers. */
  instanceId?: string
}

/** All app-wide events and what they carry. */
export interface AppEvents {
  showLogin: void
  loginSuccess: void
  /** A tab was left. For pages that open a login popup of their own: it is to close. */
  closeAllLoginPopups: void
  /** The tenant's settings are there, or new. For pages that take something from them only once. */
  initConfig: void
  reloadPageData: void
  privacyAgreed: void
  showPrivacyPopup: void
  networkReady: void
  /** The app is back on the screen. For pages that look after the network themselves. */
  appShowNetworkCheck: void
  /** For pages that lay something over the tab bar: true hides it, and false shows it again. */
  hideTabBar: boolean
  'complaint:read': { id: number | string }
  'points:changed': void
  /** The service has, or may have, taken something that the works show. */
  'works:added': void
  /** An order that was still open. `type` is 1 for a membership and 2 for points. */
  'order:paid': { order: Record<string, unknown>; type: 1 | 2 }
  /** Apple has charged while no page was waiting for it, such as after a parent has allowed it. */
  'apple:charged': void
  /** A new copy text stands in place of the last one. */
  'copy:written': void
  /** A clip for narrated films was still on its way when its page was left. */
  'footage:added': void
  /** Without an id, a file may be gone. */
  'asset-deleted': { id?: number | string }
  uploadsShowPicker: ShowPickerRequest
  sourcePickerVisible: boolean
  pickerOptionSelected: PickerSelection
  uploadsBiometricConsent: { type: 'face' | 'voice'; purpose: string; always?: boolean }
  uploadsBiometricConsentResult: { ok: boolean }
}

type EventName = keyof AppEvents
type Listener<Name extends EventName> = (payload: AppEvents[Name]) => void

const listeners = new Map<EventName, Set<Listener<never>>>()

export const events = {
  /** Returns what ends the listening. */
  on<Name extends EventName>(name: Name, listener: Listener<Name>): () => void {
    if (!listeners.has(name)) listeners.set(name, new Set())
    listeners.get(name)!.add(listener)
    return () => events.off(name, listener)
  },
  off<Name extends EventName>(name: Name, listener: Listener<Name>) {
    listeners.get(name)?.delete(listener)
  },
  /** One listener's mistake does not keep the event from the others. */
  emit<Name extends EventName>(
    name: Name,
    ...payload: AppEvents[Name] extends void ? [] : [AppEvents[Name]]
  ) {
    const hearing = [...(listeners.get(name) ?? [])] // Listeners may end themselves meanwhile.
    for (const listener of hearing) {
      try {
        ;(listener as (payload?: unknown) => void)(payload[0])
      } catch (error) {
        console.error(`[事件] ${name}`, error)
      }
    }
  },
}
