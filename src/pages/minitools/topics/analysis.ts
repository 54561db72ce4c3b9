import { asRecord, asText, type Fields } from '@/utils/values'

/** How a topic could become a short video. */
export interface TopicAnalysis {
  angles: string[]
  titles: string[]
  /** Advice on publishing; may be empty. */
  risk: string
  /** What to check before publishing. */
  verify: string[]
  /** An outline to speak along, a point a line; may be empty. */
  script: string
}

const pick = (value: unknown, most = 3) =>
  (Array.isArray(value) ? value : [])
    .filter((entry): entry is string => typeof entry === 'string' && entry.trim() !== '')
    .map((entry) => entry.trim())
    .slice(0, most)
const readText = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** The model may have put its whole answer into the script, as JSON and perhaps in a fence. */
function findObject(script: string): Fields {
  const [, fenced = script] = /```(?:json)?([\s\S]*?)```/i.exec(script) ?? []
  const text = fenced.slice(fenced.indexOf('{'), fenced.lastIndexOf('}') + 1)
  try {
    return asRecord(JSON.parse(text))
  } catch {
    return {}
  }
}

export function normalizeTopicAnalysis(answer: Fields): TopicAnalysis {
  const script = readText(answer.script)
  const inner = script.includes('{') ? findObject(script) : {}
  const found = readText(inner.script) || script
  const either = (own: string[], other: string[]) => (own.length ? own : other)
  return {
    angles: either(pick(answer.angles), pick(inner.angles)),
    titles: either(pick(answer.titles), pick(inner.titles)),
    risk: readText(answer.risk) || readText(inner.risk),
    verify: either(pick(answer.verify, 4), pick(inner.verify, 4)),
    script: found.startsWith('{') && /"(angles|titles|script)"\s*:/.test(found) ? '' : found,
  }
}

const scriptLabelWords = ['开场', '展开', '中间', '高潮', '转折', '结尾', '收尾', '提示']

export interface ScriptRow {
  /** Such as "开场"; may be empty. */
  label: string
  text: string
}

export function readScript(script: string): ScriptRow[] {
  const lines = script.split(/[\r\n]+/).map((line) => line.trim())
  return lines.filter(Boolean).map((line) => {
    const [, label = '', text = ''] = /^([\u4e00-\u9fa5]{2,4})\s*[:：]\s*(.+)$/.exec(line) ?? []
    return scriptLabelWords.includes(label) ? { label, text: text.trim() } : { label: '', text: line }
  })
}

/** Such as 1.2万. */
export function formatHeat(heat: unknown): string {
  const value = Number(asText(heat)) || 0
  if (value >= 1e8) return `${(value / 1e8).toFixed(1)}亿`
  return value >= 1e4 ? `${(value / 1e4).toFixed(1)}万` : String(value)
}
