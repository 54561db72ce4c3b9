/*
 * Searches the sources under `src` for calls of paid methods, so that code which sends one by
 * itself fails the test unless it is listed. `paysFor` takes method names out of a file's text,
 * and `isPaid` keeps those that stand in `paidMethods`. The last test allows only the places in
 * `exceptions`. The one before it tries the pattern on small samples, because a pattern that found
 * nothing would let the last test pass unnoticed.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { legacyApiNames } from '@/service/http/legacyNames'
import { paidMethods } from './paidMethods'

const paid = new Set(paidMethods.map((name) => name.toLowerCase()))
/** Lists, too, and then takes no points. */
const list = 'PromptTemplate.GetPublicList'
/**
 * An older name is first translated; one that the table doesn't know is compared as it stands, in
 * lower case.
 */
const isPaid = (name: string) => name !== list && paid.has((legacyApiNames[name] ?? name).toLowerCase())

/**
 * What a source file pays for by itself. An order names its method as "method: '…'", and the common code sends it:
 * `useStudio`, `usePaidSteps`, `usePaidAnswer`, or else an `orderBook`, which may bear that name.
 */
function paysFor(source: string): string[] {
  // Finds a quoted name right after an opening parenthesis, or after `service:` or `service=`,
  // even across a line break. The lookbehind leaves out `orderBook(`, and a name after `method:`
  // doesn't match.
  const calls = source.matchAll(/(?:\w(?:<[^()]*>)?(?<!orderBook)\(|\bservice[:=])\s*['"`]([\w./]+)['"`]/g)
  const names = [...calls].map(([, name]) => name!).filter(isPaid)
  // `createTask` counts whatever it is given, since its method stands after `method:`, where the
  // pattern above doesn't look.
  return /\bcreateTask\(/.test(source) ? [...names, 'createTask'] : names
}

/** The files and folders that may, and what keeps their users from paying twice. */
const exceptions = {
  'service/tasks.ts': 'Common code.',
  'studio/orderBook.ts': 'Common code.',
  'studio/sendCopies.ts': 'Common code.',
  'studio/cards/polish.ts': 'Free: only another wording of the same method takes points.',
  'studio/speech/polishScript.ts': 'Free: only another wording of the same method takes points.',
  'templates/check/templateUse.ts': 'A template is bought once, and the service knows by whom.',
  'pages/assistant/chat/useChat.ts': 'Each question stands in the conversation with its answer.',
  'pages/assistant/voice/speech.ts': 'All that was paid for is kept, and is made again only on purpose.',
  'pages/minitools/frame/useToolboxBilling.ts': '`openCharges` keeps each use until its result is there.',
  'pages/video/series/completeSeries.ts': 'The service completes a series by itself, from what is marked.',
  'pages/works/series/useSeries.ts': 'Free: only other orders of the same method take points.',
  'pages/drama/': 'The service takes the points of a drama apart from its jobs: `charges` keeps them.',
}

it('a page that pays by itself is found', () => {
  expect(paysFor(`await askService('Video/createTask', { prompt })`)).toEqual(['Video/createTask'])
  expect(paysFor(`const { data } = await apiClient.post<Answer>(\n  'Generate/genText', {})`)).toHaveLength(1)
  expect(paysFor(`createTask({ method: 'Music.create', body })`)).toEqual(['createTask'])
  // An order that is only returned pays nothing yet; whoever sends it does.
  expect(paysFor(`return { method: 'Music.create', body }`)).toEqual([])
})

it('whatever takes points is ordered by the common code', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  // Tests are left out, as they may name paid methods merely as samples, like those above.
  const sources = files.filter((name) => /\.(ts|vue)$/.test(name) && !/test(ing)?\.ts$/.test(name))
  const payers = sources.filter((name) => paysFor(readFileSync(`src/${name}`, 'utf8')).length)
  // Compares beginnings, so a key that ends in a slash covers a whole folder.
  const mayPay = (payer: string) => Object.keys(exceptions).some((place) => payer.startsWith(place))
  // Comparing the list itself, not its length, makes a failure name the files.
  expect(payers.filter((payer) => !mayPay(payer))).toEqual([])
})
