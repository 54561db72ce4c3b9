/*
 * Turns an account's ledger, purchases and commissions into the rows that users read. The points
 * log is filtered first, then grouped by `ledgerRows` and shaped by `rowOf`, and paged last, so a
 * page is cut from merged rows and not from single movements. `isMerged` decides in both steps,
 * since only groups that it accepts can hold several movements. Nothing here sorts: the order is
 * that of the account's own lists.
 */
import { asNumber, asText, dateText, pageOf, type ServiceMethods } from '../service'
import type { Movement } from './ledger'

/** Points that were spent on these become one row a day. */
const mergedProjects = ['ai_chat', 'toolbox']
const readAloud = 'cosyvoice_tts'

const dayOf = (time: number) => dateText(time).slice(0, 10)
/**
 * Rounded because adding fractions leaves a tail: 0.1 + 0.2 would show as 0.30000000000000004
 * instead of 0.3.
 */
const sumOf = (movements: Movement[]) =>
  Number(movements.reduce((sum, { change_points }) => sum + change_points, 0).toFixed(2))

/** The movements of one row: usually one. */
function rowOf([movement, ...others]: [Movement, ...Movement[]]) {
  const { at, ...fields } = movement
  // `isMerged` looks at one movement only; that is enough, as a group shares its type and project.
  if (!isMerged(movement)) return { ...fields, created_at: dateText(at) }
  const all = [movement, ...others]
  const spoken = all.filter(({ model_code }) => model_code === readAloud)
  return {
    // The day's first one: the row keeps its id while the day goes on.
    id: all.at(-1)!.id,
    project_code: fields.project_code,
    change_type: fields.change_type,
    change_points: sumOf(all),
    created_at: dayOf(at),
    _merged: true,
    count: all.length,
    tts_count: spoken.length,
    tts_points: sumOf(spoken),
  }
}

const isMerged = ({ change_type, project_code = '' }: Movement) =>
  change_type === 'consume' && mergedProjects.includes(project_code)

/** The newest first. */
function ledgerRows(ledger: Movement[]) {
  const rows = new Map<unknown, [Movement, ...Movement[]]>()
  for (const movement of ledger) {
    // Merged movements share a text key of day and project. The others use their numeric id, which
    // can't equal a text key in a Map.
    const key = isMerged(movement) ? `${dayOf(movement.at)} ${movement.project_code}` : movement.id
    const row = rows.get(key)
    if (row) row.push(movement)
    else rows.set(key, [movement])
  }
  // A Map keeps the order of insertion, so a merged row stands where the first movement of its
  // group was met, which is the newest.
  return [...rows.values()].map(rowOf)
}

/** What users read about their points and their money. */
export const billMethods: ServiceMethods = {
  'Tenant.tenantPointsLog'({ account, body }) {
    const type = asText(body.change_type)
    const movements = account.ledger.filter(({ change_type }) => !type || change_type === type)
    return pageOf(ledgerRows(movements), body)
  },

  /** Memberships; bought points stand in the ledger. */
  'Tenant.GetMyOrders'({ account, body }) {
    const orders = account.purchases.filter(({ kind }) => kind === 'package')
    const { list, total } = pageOf(orders, body)
    const rows = list.map(({ id, status, price, name, order_no, createdAt }) => ({
      id,
      status,
      amount: price.toFixed(2),
      package_name: name,
      out_trade_no: order_no,
      created_at: dateText(createdAt),
    }))
    return { list: rows, total }
  },

  'Bill/getBalanceList'({ account, body }) {
    // -1 asks for both directions. As `number` drops the sign, `type` alone tells withdrawn (0)
    // from received (1).
    const type = asNumber(body.type, -1)
    const rows = account.commissions.map(({ id, at, yuan, notes }) => ({
      id,
      notes,
      create_at: dateText(at),
      type: yuan < 0 ? 0 : 1,
      number: Math.abs(yuan).toFixed(2),
    }))
    const wanted = rows.filter((row) => type === -1 || row.type === type)
    return pageOf(wanted, body).list
  },
}
