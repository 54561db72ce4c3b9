/** The colour in which a header's background ends, so that the page below can go on with it. */
export function headerBaseColor(background: string): string {
  if (!background.includes('gradient')) return background.trim()
  return background.match(/#[\da-f]{3,8}|rgba?\([^)]*\)/gi)?.at(-1) ?? '#F3F6FD'
}
