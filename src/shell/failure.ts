/** What the shell rejects with. `errMsg` reads "OPERATION:fail REASON"; callers search it for words such as "cancel". */
export class ShellFailure extends Error {
  readonly errMsg: string

  constructor(operation: string, reason = '') {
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
