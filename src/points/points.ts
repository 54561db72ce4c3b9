import { apiClient } from '@/service/http'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'

/** Points have two decimals at most. Round once, at the total. */
export const roundPoints = (points: number) => Math.round(points * 100) / 100

/** Of several that may hold. A price of 0 counts only where no other one is named. */
export const firstPrice = (...points: (number | undefined)[]) =>
  points.find(Boolean) ?? points.find((price) => price === 0)

export type PriceTable = Record<string, number>

/** Reads the tenant's prices. `path` is the project code and the names below it. */
export interface PriceList {
  /** False until the service has told them. Pages without prices of their own then know none. */
  isKnown: boolean
  /** As the service sent them. */
  config: Fields
  /** A price that is missing, unreadable or 0 is `otherwise`; with `zeroIsFree`, 0 stays 0. */
  price<Otherwise extends number | undefined>(
    path: string[],
    otherwise: Otherwise,
    zeroIsFree?: boolean,
  ): number | Otherwise
  /** The tenant's whole table in place of the built-in one. */
  table(path: string[], builtIn: PriceTable): PriceTable
  /** A setting that comes with the prices, such as "kling_channel". */
  text(path: string[]): string
  /** What the tenant has written there. */
  value(path: string[]): unknown
}

export function priceList(config: Fields, isKnown = true): PriceList {
  const find = (path: string[]) => path.reduce<unknown>((node, name) => asRecord(node)[name], config)

  return {
    isKnown,
    config,
    price(path, otherwise, zeroIsFree = false) {
      const points = asNumber(find(path), NaN)
      return points > 0 || (zeroIsFree && points === 0) ? points : otherwise
    },
    table(path, builtIn) {
      const entries = Object.entries(asRecord(find(path)))
      return entries.length
        ? Object.fromEntries(entries.map(([key, value]) => [key, asNumber(value)]))
        : builtIn
    },
    text: (path) => asText(find(path)),
    value: find,
  }
}

/**
 * The price of a tool that has only one. What the tenant leaves out is free; while the prices are not known, nobody
 * knows it.
 */
export const toolPrice = ({ isKnown, price }: PriceList, project: string) =>
  isKnown ? price([project, 'action', 'default'], 0) : undefined

async function askForPrices(parameters: Fields): Promise<Fields | undefined> {
  const answer = await apiClient
    .get('Tenant.GetPublicPointsConfig', parameters, { silent: true, timeout: 15_000 })
    .catch(() => undefined)
  return answer?.code === 200 ? asRecord(answer.data) : undefined
}

/**
 * The tenant's prices of these projects, or of all, which come with the tenant's channel and with the projects that
 * have one price. What the service does not tell is missing, and pages keep their own.
 */
export async function loadPrices(projects: string[] | 'all'): Promise<PriceList> {
  if (projects === 'all') {
    const answer = await askForPrices({})
    const flat = rowsOf(answer?.list).map((project) => [asText(project.project_code), project])
    const { kling_channel } = answer ?? {}
    const config = { ...Object.fromEntries(flat), ...asRecord(answer?.config), kling_channel }
    return priceList(config, answer !== undefined)
  }
  const answers = await Promise.all(projects.map((project_code) => askForPrices({ project_code })))
  const config = projects.map((project, index) => [project, asRecord(answers[index]?.config)[project]])
  return priceList(Object.fromEntries(config), !answers.includes(undefined))
}
