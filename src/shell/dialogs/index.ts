import { reactive } from 'vue'
import { pageStack } from '../pages'

/** What the app says above every page. Toast and loading are two layers: neither ends the other. */
export interface ToastOptions {
  title: string
  icon?: 'none' | 'success' | 'fail'
  /** Milliseconds; 1500 when not given. */
  duration?: number
}

export interface ModalOptions {
  title?: string
  /** May hold line breaks. */
  content?: string
  confirmText?: string
  confirmColor?: string
  cancelText?: string
  /** False: only one button. */
  showCancel?: boolean
  /** A text field below the text, with this placeholder. With a `limit` it takes several lines of so many characters. */
  editable?: { placeholder?: string; value?: string; limit?: number }
  /** Withdraws the question, which then counts as answered with no. */
  signal?: AbortSignal
}

export interface ModalAnswer {
  confirm: boolean
  /** The user went back, and tapped neither button. */
  isLeft?: boolean
  /** What the user typed, of a modal with a text field. */
  text: string
}

/** A row of an action sheet: plain words, or an action like those of other menus. */
export type SheetRow = string | { text: string; icon: string; isBad?: boolean }
export const deletion = (text = '删除') => ({ text, icon: 'ri-delete-bin-line', isBad: true })

export interface ShellDialogs {
  /** The newest toast replaces the older one. */
  toast(options: ToastOptions): void
  hideToast(): void
  /**
   * Ends with its page. With `mask` the page cannot be touched until `hideLoading`; work that can be cancelled, or must
   * not be left by accident, runs in `withLoading`.
   */
  showLoading(options?: { title?: string; mask?: boolean }): void
  hideLoading(): void
  /** Modals wait for each other. */
  modal(options: ModalOptions): Promise<ModalAnswer>
  /** Resolves to the chosen index; -1 when the user chose nothing. */
  actionSheet(options: { title?: string; items: SheetRow[] }): Promise<number>
  previewImages(options: { urls: string[]; current?: number }): void
}

export interface WaitingModal {
  options: ModalOptions
  answer: Promise<ModalAnswer>
  settle(answer: ModalAnswer): void
}

/** What `ShellDialogs.vue` draws. A closed layer keeps its content, so that it can fade out with it. */
export const layers = reactive({
  toast: { open: false, title: '', icon: 'none', duration: 0 },
  loading: { open: false, title: '', mask: false, pageId: '' },
  modals: [] as WaitingModal[],
  sheet: { open: false, title: '', items: [] as SheetRow[], choose: (_index: number) => {} },
  preview: { open: false, urls: [] as string[], current: 0 },
})

export const dialogs: ShellDialogs = {
  toast({ title, icon = 'none', duration = 1500 }) {
    layers.toast = { open: true, title, icon, duration }
  },
  hideToast() {
    layers.toast.open = false
  },

  showLoading({ title = '', mask = false } = {}) {
    layers.loading = { open: true, title, mask, pageId: pageStack.top?.id ?? '' }
  },
  hideLoading() {
    layers.loading.open = false
  },

  modal(options) {
    // Ten requests that fail together tell it once.
    const text = JSON.stringify(options)
    const same = layers.modals.find((waiting) => JSON.stringify(waiting.options) === text)
    if (same && options.showCancel === false) return same.answer

    let settle!: WaitingModal['settle']
    const answer = new Promise<ModalAnswer>((resolve) => (settle = resolve))
    const waiting = { options, answer, settle }
    layers.modals.push(waiting)
    options.signal?.addEventListener('abort', () => {
      if (!layers.modals.includes(waiting)) return
      layers.modals.splice(layers.modals.indexOf(waiting), 1)
      settle({ confirm: false, text: '' })
    })
    return answer
  },

  actionSheet({ title = '', items }) {
    layers.sheet.choose(-1)
    return new Promise((choose) => {
      layers.sheet = { open: true, title, items, choose }
    })
  },

  previewImages({ urls, current = 0 }) {
    layers.preview = { open: true, urls, current }
  },
}

/** Asks before something is deleted, and answers whether it may go. */
export async function confirmDeletion(content: string, words: Omit<ModalOptions, 'content'> = {}) {
  const { confirm } = await dialogs.modal({
    title: '确认删除',
    content,
    confirmColor: 'var(--ui-bad)',
    ...words,
  })
  return confirm
}
