/*
 * Pins down how the service's words and numbers become one of three job states. The first table
 * uses words alone, the second adds a list in which a number is an index.
 */
import { expect, it } from 'vitest'
import { jobState } from './jobState'

// Anything unknown counts as running, even "constructor", and 2 as well while no list is given.
it.each([
  { word: 'success', state: 'done' },
  { word: 'SUCCEEDED', state: 'done' },
  { word: 'completed', state: 'done' },
  { word: 'failed', state: 'failed' },
  { word: 'ERROR', state: 'failed' },
  { word: 'CANCELED', state: 'failed' },
  { word: 'queued', state: 'running' },
  { word: 'a new word', state: 'running' },
  { word: 'constructor', state: 'running' },
  { word: '', state: 'running' },
  { word: null, state: 'running' },
  { word: undefined, state: 'running' },
  { word: 2, state: 'running' },
])('a job of which the service says $word is $state', ({ word, state }) => {
  expect(jobState(word)).toBe(state)
})

// Words are tried before numbers; 9 and -1 lie outside the list and fall back to running.
it.each([
  { word: 0, state: 'running' },
  { word: '1', state: 'done' },
  { word: 2, state: 'failed' },
  { word: 9, state: 'running' },
  { word: -1, state: 'running' },
  { word: '', state: 'running' },
  { word: null, state: 'running' },
  { word: 'success', state: 'done' },
])('where numbers tell it, $word means that a job is $state', ({ word, state }) => {
  expect(jobState(word, ['running', 'done', 'failed'])).toBe(state)
})
