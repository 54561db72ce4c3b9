import type { Fields } from '@/utils/values'

/** What those who make the parts of a drama need of its page. */
export interface DramaDesk {
  photoPrice(): number
  /** Whether the points suffice; if not, the user is offered more. */
  mayPay(points: number): Promise<boolean>
  /** What a charge says besides its price. A pasted script gets its task now. */
  orderOf(item: Fields): Promise<Fields>
  /** Keeps the record on the phone at once, and at the service soon. Never rejects. */
  save(): Promise<void>
  /** What another phone or tab has made since is not paid for again. The items of the record may be new ones then. */
  readAgain(): Promise<void>
  /** Whether the newest record is on the page, so that answers can be written into it. */
  isRead(): boolean
  hasLeft(): boolean
  /** Answers false. */
  tellExpired(): false
}
