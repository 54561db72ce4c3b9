import { dialogs } from '../dialogs'

/**
 * Text fields drop the end of a pasted text that they have no room for, and say nothing. That a single letter is missing
 * can be seen.
 */
export function watchCutTexts() {
  document.addEventListener('beforeinput', ({ target, data: typed, isComposing }) => {
    // A field counts each line end as one letter.
    const data = typed?.replaceAll('\r\n', '\n')
    const { value, maxLength, selectionStart, selectionEnd } = target as HTMLInputElement
    if (!data || [...data].length < 2 || isComposing || !(maxLength > 0)) return
    const room = maxLength - value.length + (selectionEnd ?? 0) - (selectionStart ?? 0)
    if (data.length > room)
      dialogs.toast({
        title: `最多 ${maxLength} 字，末尾 ${data.length - room} 字没有贴进来`,
        duration: 3000,
      })
  })
}
