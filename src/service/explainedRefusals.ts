import { dialogs } from '@/shell/dialogs'
import { failureText, showFailure } from './showFailure'

/** A refusal that needs more than its own words, so that the user knows what to do better. */
export interface ExplainedRefusal {
  /** Parts of the service's words. */
  words: RegExp
  title: string
  /** May hold line breaks. */
  text: string
}

/** Explains a refusal in a dialog where that helps; otherwise the user reads its own words. */
export async function explainFailure(
  error: unknown,
  refusals: readonly ExplainedRefusal[],
  otherwise: string,
) {
  const text = failureText(error, otherwise)
  const known = refusals.find(({ words }) => words.test(text))
  if (!known) return showFailure(error, otherwise)
  await dialogs.modal({ title: known.title, content: known.text, confirmText: '知道了', showCancel: false })
}
