import { dialogs } from '@/shell/dialogs'
import { apiClient, ModerationError } from '@/utils/http'
import { uiKit } from '@/utils/uiKit'
import type { Fields } from '@/utils/values'
import type { Job, StudioForm } from './studio'

export interface CheckedJob<Form extends StudioForm> extends Job<Form> {
  /** Unknown when the service did not tell it; then it decides itself. */
  balance: number | undefined
  /** Offers the user more points. */
  offerPoints(): void
}

/** Answers whether the submit may go on. A check that says no has told the user why. */
export type Check<Form extends StudioForm> = (job: CheckedJob<Form>) => boolean | Promise<boolean>

/** For a studio's own checks: `({ form }) => isFine(form) || refuse('请…')`. */
export function refuse(text: string) {
  uiKit.toast(text)
  return false
}

export const hasPrompt =
  (text = '请输入提示词') =>
  ({ form }: { form: StudioForm }) =>
    form.prompt.trim() !== '' || refuse(text)

/** A media field that must not be empty as long as it is shown. */
export const hasMedia =
  <Form extends StudioForm>(
    field: keyof Form & string,
    text: string,
    when?: (form: Form) => boolean,
  ): Check<Form> =>
  ({ form, media }) =>
    when?.(form) === false || media(field).length > 0 || refuse(text)

/** The service looks at the words before anything is paid for. */
export const passesModeration =
  <Form extends StudioForm>(scene = 'Video.Create', fields?: (job: Job<Form>) => Fields): Check<Form> =>
  async (job) => {
    const data = fields?.(job) ?? { prompt: job.form.prompt, _skip_media_precheck: true }
    try {
      await apiClient.preModerationCheck(data, scene)
      return true
    } catch (error) {
      if (!(error instanceof ModerationError)) throw error
      dialogs.toast({ title: error.message || '内容包含违规信息，请修改后重试', duration: 2500 })
      return false
    }
  }

export const hasPoints = <Form extends StudioForm>({ balance, total, offerPoints }: CheckedJob<Form>) => {
  if (balance === undefined || balance >= total) return true
  offerPoints()
  return false
}
