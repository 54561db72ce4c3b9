/** Says what the next step will take. Its price is not guessed while nobody knows it. */
export const priceAhead = (what: string, points?: number) =>
  `${what}${points ? `约 ${points} 积分` : '另外计费'}，下一步再付`
