/*
 * Defines the form and the order of the GEO studio, and reads what the service answers. The job
 * prices the order and builds its request; once that is taken, the answer is stored in lastAnswers
 * under its mode, together with the order. readReport turns such an entry into a report with
 * blocks of text. applyDiagnosisToForm then closes the circle: it writes the findings of a
 * diagnosis back into the form, as type, length and note of an article.
 */
import { firstPrice } from '@/points/points'
import { sharedNote } from '@/service/session/sharedNote'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { formatDateTime } from '@/utils/time'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'
import { readBlocks, type ReportBlock } from './blocks'

export type GeoMode = 'diagnose' | 'generate'

/**
 * The values are sent and the labels appear in the note for an article. An engine added here is
 * also chosen by default, since the form starts with all of them.
 */
export const geoEngines = [
  { value: 'doubao', label: '豆包' },
  { value: 'kimi', label: 'Kimi' },
  { value: 'deepseek', label: 'DeepSeek' },
  { value: 'qianwen', label: '通义千问' },
  { value: 'wenxin', label: '文心一言' },
]
/**
 * The values must agree with the types in typeWords and with those that suggestType falls back to.
 */
export const geoContentTypes = [
  { value: 'faq', label: 'FAQ问答' },
  { value: 'compare', label: '对比评测' },
  { value: 'tutorial', label: '使用教程' },
  { value: 'insight', label: '行业解读' },
  { value: 'intro', label: '产品介绍' },
]
/**
 * Each value is also the key of a price, in the quote as well as in usualPrices.
 */
export const geoLengths = [
  { value: 'short', label: '短篇(~800字)' },
  { value: 'medium', label: '中篇(~1500字)' },
  { value: 'long', label: '长篇(~3000字)' },
]
const valuesOf = (choices: { value: string }[]) => choices.map(({ value }) => value)
/**
 * A value without a choice stands for itself: the engine "new" is called "new" in the note.
 */
const labelOf = (choices: { value: string; label: string }[], value: string) =>
  choices.find((choice) => choice.value === value)?.label ?? value

/**
 * Stands in where the quote has no usable price. The keys are "diagnose" and the lengths of an
 * article.
 */
const usualPrices: Record<string, number> = { diagnose: 3, short: 3, medium: 5, long: 8 }

const geoForm = {
  mode: 'diagnose' as GeoMode,
  contentType: 'faq',
  length: 'short',
  engines: valuesOf(geoEngines),
  brandName: '',
  keywords: '',
  extraNote: '',
}
export type GeoForm = typeof geoForm

/** How a brand stands with the engines that answer questions, or an article that helps it there. */
export const geo = defineStudio({
  form: geoForm,
  quote: () => ({ method: 'GEO.GetPointsCost', body: {}, isPublic: true }),
  remembers: {
    key: 'geo_user_prefs',
    fields: {
      mode: ['diagnose', 'generate'],
      contentType: valuesOf(geoContentTypes),
      length: valuesOf(geoLengths),
      engines: true,
      brandName: true,
      keywords: true,
    },
  },
  takes: {
    // Words from another page become the extra note; without any, the note stays as it is.
    given(form, { prompt }) {
      if (prompt) form.extraNote = prompt
    },
  },

  // A diagnosis has one price, an article one for each length. The quote may hold the prices
  // itself or under data: an article of medium length with { data: { medium: 6.5 } } costs 6.5. A
  // told 0 becomes undefined, so that the usual price applies. The result is both shown as the
  // price and sent as points_cost.
  job(order, _prices, quote) {
    const { mode, contentType, length, engines, brandName, keywords, extraNote } = order
    const offer = mode === 'diagnose' ? 'diagnose' : length
    const told = asRecord(quote?.data ?? quote)[offer]
    const price = firstPrice(asNumber(told) || undefined, usualPrices[offer], 3)
    return {
      price,
      checks: [
        !brandName.trim() && '请输入品牌/产品名称',
        !keywords.trim() && '请输入核心关键词',
        !engines.length && '请至少选择一个搜索引擎',
        hasPoints,
      ],
      leavesPageOpen: true,
      request: {
        method: 'GEO.SubmitTask',
        body: {
          mode,
          brand_name: brandName.trim(),
          keywords: keywords.trim(),
          engines: engines.join(','),
          content_type: contentType,
          length,
          extra_note: extraNote.trim(),
          points_cost: price,
        },
        takesZero: true,
        // Spreading the present note keeps the answer of the other mode; only the one of this mode
        // is replaced.
        onTaken: ({ answer }) =>
          lastAnswers.change((now) => ({ ...now, [mode]: { answer, order, time: Date.now() } })),
      },
      success: { ending: 'page' },
      works: { nav: 'works', page: '/pages/geo/history' },
    }
  },
})

/** What came of an order, with the order itself: the form may have changed meanwhile. */
export interface GeoReport {
  order: GeoForm
  score: number
  /**
   * Any level other than high and medium is read as low, a missing one too.
   */
  level: 'high' | 'medium' | 'low'
  levelText: string
  blocks: ReportBlock[]
  time: string
}

/**
 * The answer is kept unread, so readReport can be run on it again. The time is that of its arrival
 * and serves when the report names none.
 */
interface Answer {
  answer: Fields
  order: GeoForm
  time: number
}
/** The last one of each mode, as it has come. */
export const lastAnswers = sharedNote<{ [mode in GeoMode]?: Answer }>('GEO_ANSWERS')

/**
 * Takes the report from data, or the answer itself where there is no data. Content that cannot be
 * parsed does not make this fail, because readBlocks then gives the bare words.
 */
export async function readReport({ answer, order, time }: Answer): Promise<GeoReport> {
  const report = 'data' in answer ? asRecord(answer.data) : answer
  const level = asText(report.level)
  return {
    order,
    score: asNumber(report.score),
    level: level === 'high' || level === 'medium' ? level : 'low',
    levelText: asText(report.level_text) || '待优化',
    blocks: await readBlocks(asText(report.content)),
    time: formatDateTime(report.time || time),
  }
}

/** The first type with a word that the brand or its keywords hold. */
const typeWords: [string, string[]][] = [
  ['tutorial', ['教程', '怎么', '如何', '使用', '操作', '步骤', '指南', '入门']],
  ['compare', ['对比', '测评', '排行', '哪个好', '区别', '推荐', '选哪个', '十大']],
  ['faq', ['faq', '常见问题', '问答', 'q&a', '什么问题', '怎么办', '是什么', '为什么']],
  ['insight', ['趋势', '行业', '前景', '发展', '未来', '分析', '解读', '市场']],
  ['intro', ['介绍', '是什么', '功能', '特点', '优势', '特色', '平台', '产品']],
]

/**
 * The order of typeWords decides, not the place of a word in the text: "手冲咖啡是什么" fits both faq and
 * intro and becomes faq. Latin letters match in either case, as the texts are lowered first.
 * Without a match the score decides: 39 gives intro, 40 gives faq and 60 gives tutorial.
 */
function suggestType({ brandName, keywords }: GeoForm, score: number): string {
  const texts = [keywords, brandName].map((text) => text.toLowerCase())
  const found = typeWords.find(([, words]) => words.some((word) => texts.some((text) => text.includes(word))))
  return found?.[0] ?? (score < 40 ? 'intro' : score < 60 ? 'faq' : 'tutorial')
}

/**
 * The borders belong to the lower verdict: 40 is still "亟需优化", 41 is "一般" and 61 is "良好".
 */
function verdictOf(score: number) {
  if (score <= 20) return '严重不足'
  if (score <= 40) return '亟需优化'
  return score <= 60 ? '一般' : '良好'
}

/**
 * Each item of a list and each line of a title or paragraph can be a finding of its own.
 */
const linesOf = (block: ReportBlock) => ('items' in block ? block.items : block.text.split('\n'))

/** The form may have moved on to another brand since. */
export function isAbout({ order }: GeoReport, { brandName }: GeoForm) {
  return order.brandName.trim() === brandName.trim()
}

/** Fills in what an article must do about a diagnosis. */
export function applyDiagnosisToForm(form: GeoForm, { score, blocks }: GeoReport) {
  // Type and length come first, because the note below names both by their labels.
  form.contentType = suggestType(form, score)
  // The weaker the brand, the longer the article: 20 points give long, 60 medium and 61 short.
  form.length = score <= 20 ? 'long' : score <= 60 ? 'medium' : 'short'
  // Lines of ten characters or fewer, such as most titles, say too little. Filtering before the
  // slice lets three real findings through, each cut to 80 characters.
  const findings = blocks
    .flatMap(linesOf)
    .filter((line) => line.length > 10)
    .slice(0, 3)
    .map((line) => `· ${line.slice(0, 80)}`)
  const engines = form.engines.map((engine) => labelOf(geoEngines, engine)).join('、')
  // Replaces whatever note was there. Without findings their heading is left out as well.
  form.extraNote = [
    `【诊断背景】品牌"${form.brandName || '待填写'}"GEO评分${score}分（${verdictOf(score)}），需针对性优化以提升AI搜索引擎可见度。`,
    ...(findings.length ? ['【关键发现】', ...findings] : []),
    `【优化目标】生成${labelOf(geoContentTypes, form.contentType)}类型${labelOf(geoLengths, form.length)}内容，面向${engines}等AI搜索引擎优化。`,
    '【补充要求】请确保内容自然流畅、信息密度高，避免关键词堆砌。',
  ].join('\n')
}
