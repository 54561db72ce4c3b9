/** What there is of these, with a dot between them. One that no longer fits into a line begins the next one. */
export const dotted = (parts: (string | number | false | undefined)[]) =>
  parts.filter(Boolean).join(' ·\u00a0')
