const routeWith = (route: string, returnPage: string, cost: number) => {
  const query = new URLSearchParams({ returnPage, ...(cost && { cost: String(cost) }) })
  return `${route}?${query}`
}

/** The shop for points. It offers enough for a `cost` that was not covered, and leads back to `from` after a purchase. */
export const plansRoute = (from: string, cost = 0) => routeWith('/pages/plans/index', from, cost)

/** The shop for memberships, which leads back there, too. */
export const membershipRoute = (from: string) => routeWith('/pages/level/index', from, 0)

/** Where the points have gone. Its way to the shop remembers what was not covered. */
export const ledgerRoute = (from: string, cost = 0) => routeWith('/pages/bill/point', from, cost)
