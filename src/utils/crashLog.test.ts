/*
 * Checks that the log takes in whatever `console.error` is given and that it stays bounded.
 */
import { expect, it, vi } from 'vitest'
import { storage } from '@/shell/storage'
import { appendCrashLog, startCrashLog } from './crashLog'

const stored = () => storage.get('_CRASH_LOG') as string[]

it('keeps each error line, cut short, whatever it is made of', () => {
  // The spy must be in place first: `startCrashLog` keeps the current `console.error` and passes
  // the values on to it.
  const write = vi.spyOn(console, 'error').mockReturnValue()
  startCrashLog()
  const values = ['x'.repeat(1000), new Error('broken'), Object.create(null)]
  console.error(...values)
  expect(stored().at(-1)).toMatch(/^\d+ console\.error: x{200} Error: broken object$/)
  expect(write).toHaveBeenCalledWith(...values)
})

it('keeps the newest 300 lines, so that the storage never fills up', () => {
  for (let line = 1; line <= 301; line++) appendCrashLog(`line ${line}`)
  expect(stored()).toHaveLength(300)
  expect(stored()[0]).toMatch(/ line 2$/)
})
