import { agreesTo } from '@/points/agreesTo'
import { Question } from './asking'

/** What the user has read or said yes to, for one order. Whoever takes any price has agreed to infinitely many points. */
export interface Consent {
  points: number
}

/** Throws a `Question` when the order costs more than that. The price is undefined while nobody knows it. */
export function askForConsent(price: number | undefined, consent: Consent) {
  const due = price ?? Infinity
  if (due <= consent.points) return
  throw new Question(async () => {
    const isAgreed = await agreesTo(price)
    if (isAgreed) consent.points = due
    return isAgreed
  })
}
