/** Whether the user is in a text field. What arrives on the page must not move them then. */
export const isTyping = () => document.activeElement?.matches(':read-write') ?? false
