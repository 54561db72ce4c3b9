/*
 * Checks that the limit on line length concerns the unfinished rest, not the whole text.
 */
import { expect, it } from 'vitest'
import { parseStreamLines, type StreamEvent } from './events'

it('keeps a long reply that arrives in one piece, but no endless line', () => {
  const events: StreamEvent[] = []
  const speech = `data: {"pcm":"${'A'.repeat(600_000)}"}\n`
  expect(parseStreamLines(`${speech}${speech}data: {`, (event) => events.push(event))).toBe('data: {')
  expect(events).toHaveLength(2)
  // One character over the limit of 1,048,576, so the rest is dropped.
  expect(parseStreamLines('A'.repeat(1_048_577), () => {})).toBe('')
})
