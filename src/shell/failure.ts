/** What the shell rejects with. `errMsg` reads "OPERATION:fail REASON"; callers search it for words such as "cancel". */
export class ShellFailure extends Error {
  readonly errMsg: string

  constructor(
    operation: string,
    reason = '',
    /** The phone's own number for it, and whatever else it says. */
    readonly code?: number | string,
    readonly details?: unknown,
  ) {
    const errMsg = `${operation}:fail ${reason}`.trim()
    super(errMsg)
    this.errMsg = errMsg
  }
}

/** Nothing was sent, so it cannot have done anything. */
export const neverLeft = (error: unknown) =>
  error instanceof ShellFailure && /^request:fail (offline|refused)$/.test(error.errMsg)

/** The user changed their mind: nothing went wrong and nothing needs to be said. */
export const wasCancelled = (error: unknown) =>
  error instanceof ShellFailure && error.errMsg.endsWith(' cancel')

/** The result of `work`, unless the signal comes first: it then rejects like a picker that was cancelled. */
export function unlessCancelled<Result>(work: Promise<Result>, signal?: AbortSignal): Promise<Result> {
  if (!signal) return work
  const cancelled = new Promise<never>((_, reject) => {
    const cancel = () => reject(new ShellFailure('work', 'cancel'))
    if (signal.aborted) cancel()
    else signal.addEventListener('abort', cancel)
  })
  return Promise.race([cancelled, work])
}
