/** Whether an input method may still turn the typed letters into others. Vue's own mark: Safari's came only with 16.4. */
export const isComposing = ({ target }: Event) =>
  (target as HTMLInputElement & { composing?: boolean }).composing === true
