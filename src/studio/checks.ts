import { apiClient, ModerationError } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import type { Fields } from '@/utils/values'

/** A submit on its way, as far as its checks may know it. */
export interface Order {
  /** Unknown when nobody could tell it. */
  total: number | undefined
  /** Unknown when the service did not tell it; then it decides itself. */
  balance: number | undefined
  /** Offers the user more points. */
  offerPoints(): void
}

/** Answers whether the submit may go on. A check that says no has told the user why. */
export type Check = (order: Order) => boolean | Promise<boolean>

/** The service looks at the words before anything is paid for. */
export const passesModeration =
  (data: Fields, scene = 'Video.Create') =>
  async (): Promise<boolean> => {
    try {
      await apiClient.preModerationCheck({ _skip_media_precheck: true, ...data }, scene)
      return true
    } catch (error) {
      if (!(error instanceof ModerationError)) throw error
      dialogs.toast({ title: error.message || '内容包含违规信息，请修改后重试', duration: 2500 })
      return false
    }
  }

export const hasPoints: Check = ({ balance, total = 0, offerPoints }) => {
  if (balance === undefined || balance >= total) return true
  offerPoints()
  return false
}
