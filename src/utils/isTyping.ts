/** Whoever types stays where they are, whatever arrives on the page. */
export const isTyping = () => document.activeElement?.matches(':read-write') ?? false
