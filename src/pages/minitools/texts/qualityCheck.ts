/*
 * Has the service check a text and brings its loosely typed answer into a fixed shape.
 * checkQuality sends the text and passes the answer to readReport, which fills every field of the
 * report.
 */
import { askRecord } from '@/service/askService'
import { asRecord, asText, type Fields, rowsOf } from '@/utils/values'

export interface QualityCheckReport {
  violation: { pass: boolean; words: string[] }
  /** An empty text: there was nothing to put in place, or it has to go. */
  correct: { result: string; items: { ori: string; fix: string }[] }
  tags: string[]
}

/**
 * Anything but an array becomes an empty list, so that mapping the words cannot fail.
 */
const list = (value: unknown) => (Array.isArray(value) ? value : [])

export function readReport(answer: Fields): QualityCheckReport {
  const violation = asRecord(answer.violation)
  const correct = asRecord(answer.correct)
  return {
    violation: { pass: Boolean(violation.pass), words: list(violation.words).map(asText) },
    correct: {
      result: asText(correct.result),
      items: rowsOf(correct.items).map(({ ori, fix }) => ({ ori: asText(ori), fix: asText(fix) })),
    },
    tags: rowsOf(answer.tags).map(({ tag }) => asText(tag)),
  }
}

export const checkQuality = async (text: string) =>
  readReport(await askRecord('Tool.QualityCheck', { text }, { timeout: 60_000 }))
