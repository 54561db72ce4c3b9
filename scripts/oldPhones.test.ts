/*
 * Searches the .ts and .vue files under src as text, tests aside; this test's own lookbehind lies
 * outside that folder.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'

it('no pattern looks behind itself: iPhones before iOS 16.4 refuse a whole file for it', () => {
  const sources = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) =>
    /(?<!\.test)\.(ts|vue)$/.test(file),
  )
  const found = sources.filter((file) => /\(\?<[=!]/.test(readFileSync(join('src', file), 'utf8')))
  expect(found).toEqual([])
})
