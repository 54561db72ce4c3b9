import { askUncovered } from '@/shell/dialogs/loading'
import { ShellFailure } from '@/shell/failure'

/** What work throws that others wait for: they go on while the user thinks. `ask` tells whether the work may go on, too. */
export class Question extends Error {
  readonly ask: () => Promise<boolean>
  constructor(ask: () => Promise<boolean>) {
    super('The user has to be asked first')
    this.ask = () => askUncovered(ask)
  }
}

/**
 * Puts the questions of `work` to the user. After a yes it begins anew, since others may have gone on meanwhile; a no
 * cancels it. Whatever holds a lock runs in here, and never the other way round.
 */
export async function asking<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work()
  } catch (error) {
    if (!(error instanceof Question)) throw error
    if (!(await error.ask())) throw new ShellFailure('question', 'cancel')
    return asking(work)
  }
}
