export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** The second half of a double tap may come after a quick answer, and must not order again. */
export const untilSeen = () => pause(500)
