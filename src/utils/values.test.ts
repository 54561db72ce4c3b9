/*
 * Checks that `rowsOf` finds a list in either shape and yields an empty one otherwise.
 */
import { expect, it } from 'vitest'
import { rowsOf } from './values'

const row = { id: 1 }
// The nested `[row]` is dropped because `isRecord` refuses arrays.
it.each([
  ['a list', [row]],
  ['a list in a record', { list: [row], total: 1 }],
  ['a list with rows that are none', [null, row, 'x', [row], undefined]],
])('the rows of %s are its records', (_, data) => expect(rowsOf(data)).toEqual([row]))

it.each([undefined, null, {}, { list: null }, 'x'])('%j has no rows', (data) =>
  expect(rowsOf(data)).toEqual([]),
)
