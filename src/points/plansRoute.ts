/** What a user could not pay. */
export interface Shortage {
  cost?: number
  /** The points that they have, where these are known. */
  balance?: number
}

const routeWith = (route: string, returnPage: string, { cost, balance }: Shortage) => {
  const query = new URLSearchParams({ returnPage })
  if (cost) query.set('cost', String(cost))
  if (cost && balance !== undefined) query.set('balance', String(balance))
  return `${route}?${query}`
}

/** The shop for points. It offers enough for what was short, and leads back to `from` after a purchase. */
export const plansRoute = (from: string, shortage: Shortage = {}) =>
  routeWith('/pages/plans/index', from, shortage)

/** Where the points have gone. Its way to the shop remembers what was short. */
export const ledgerRoute = (from: string, shortage: Shortage = {}) =>
  routeWith('/pages/bill/point', from, shortage)
