import { apiClient } from './http'
import { asNumber, asRecord, type Fields } from './values'

/** Points have two decimals at most. Round once, at the total. */
export const roundPoints = (points: number) => Math.round(points * 100) / 100

export type PriceTable = Record<string, number>

/** Reads the tenant's prices. `path` is the project code and the names below it. */
export interface PriceList {
  /** A price that is missing, unreadable or 0 is `otherwise`; with `zeroIsFree`, 0 stays 0. */
  price(path: string[], otherwise: number, zeroIsFree?: boolean): number
  /** The price of the longest key that `name` begins with. */
  priceByPrefix(path: string[], name: string, otherwise: number): number
  /** The tenant's whole table in place of the built-in one. */
  table(path: string[], builtIn: PriceTable): PriceTable
}

export function priceList(config: Fields): PriceList {
  const find = (path: string[]) => path.reduce<unknown>((node, name) => asRecord(node)[name], config)

  function price(path: string[], otherwise: number, zeroIsFree = false) {
    const points = asNumber(find(path), NaN)
    return points > 0 || (zeroIsFree && points === 0) ? points : otherwise
  }
  return {
    price,
    priceByPrefix(path, name, otherwise) {
      const keys = Object.keys(asRecord(find(path))).filter((key) => name.startsWith(key))
      const [longest] = keys.sort((a, b) => b.length - a.length)
      return longest === undefined ? otherwise : price([...path, longest], otherwise)
    },
    table(path, builtIn) {
      const entries = Object.entries(asRecord(find(path)))
      return entries.length
        ? Object.fromEntries(entries.map(([key, value]) => [key, asNumber(value)]))
        : builtIn
    },
  }
}

/** The tenant's prices of these projects. What the service does not tell is missing, and pages keep their own. */
export async function loadPrices(projects: string[]): Promise<Fields> {
  const answers = await Promise.all(
    projects.map((project_code) =>
      apiClient
        .get('Tenant.GetPublicPointsConfig', { project_code })
        .then(({ code, data }) => (code === 200 ? asRecord(data?.config)[project_code] : undefined))
        .catch(() => undefined),
    ),
  )
  return Object.fromEntries(projects.map((project, index) => [project, answers[index]]))
}
