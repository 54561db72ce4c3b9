/** What a user has ordered for money. Its fields may be given when an account is made. */
export interface Purchase {
  id: number
  /** Points, or a membership package. */
  kind: 'point' | 'package'
  name: string
  /** Granted with it. */
  points: number
  /** The membership granted with it; 0 for points alone. */
  level: number
  /** Yuan. */
  price: number
  order_no: string
  /** 0 not paid yet, 1 paid, 2 done, 3 lapsed, -1 refunded. */
  status: -1 | 0 | 1 | 2 | 3
  /** On the clock of the account's client. */
  createdAt: number
}
