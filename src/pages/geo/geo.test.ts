/*
 * Checks how GEO orders are priced, built and refused, and how a diagnosis is turned into the form
 * of an article. The first half calls geo.job directly. The second half sends an answer through
 * readReport and applyDiagnosisToForm, as the two work on each other's results.
 */
import { describe, expect, it } from 'vitest'
import '@/service/http/testing'
import { priceList } from '@/points/points'
import { applyDiagnosisToForm, geo, type GeoForm, isAbout, readReport } from './geo'

/**
 * The copy is shallow: the default engines list is shared, so a test replaces it instead of
 * changing it in place.
 */
const formOf = (form: Partial<GeoForm>): GeoForm => ({ ...geo.form, ...form })
/**
 * Without a quote the job gets undefined, otherwise a copy of the quote.
 */
const jobFor = (form: Partial<GeoForm>, quote?: object) =>
  geo.job(formOf(form), priceList({}), quote && { ...quote })

describe('the price', () => {
  // Three kinds of told price: "4" is read as a number, 0 counts as no price, and "long" is
  // missing. The last two fall back to the usual 3 and 8.
  const told = { diagnose: '4', short: 0, medium: 6.5 }
  it.each([
    { of: { mode: 'diagnose' as const, length: 'long' }, quote: undefined, price: 3 },
    { of: { mode: 'generate' as const, length: 'long' }, quote: undefined, price: 8 },
    { of: { mode: 'diagnose' as const }, quote: told, price: 4 },
    { of: { mode: 'generate' as const, length: 'short' }, quote: told, price: 3 },
    { of: { mode: 'generate' as const, length: 'medium' }, quote: { data: told }, price: 6.5 },
    { of: { mode: 'generate' as const, length: 'long' }, quote: told, price: 8 },
  ])('of $of is $price when the service tells $quote', ({ of, quote, price }) => {
    // The price of the job and the points_cost in its request must be the same number, so both are
    // checked.
    const { request, ...job } = jobFor(of, quote)
    expect(job.price).toBe(price)
    expect(request).toMatchObject({ body: { points_cost: price } })
  })
})

// The engines keep the order of the choice, although geoEngines lists doubao before kimi. Only the
// outer blanks go; the comma and the percent sign inside the keywords stay.
it('orders what the form holds, with the engines as they were chosen', () => {
  const { request } = jobFor({
    mode: 'generate',
    brandName: ' 某某咖啡 ',
    keywords: '咖啡店,100%阿拉比卡\n',
    engines: ['kimi', 'doubao'],
    extraNote: ' 靠窗 ',
  })
  expect(request).toMatchObject({
    method: 'GEO.SubmitTask',
    body: {
      mode: 'generate',
      brand_name: '某某咖啡',
      keywords: '咖啡店,100%阿拉比卡',
      engines: 'kimi,doubao',
      content_type: 'faq',
      length: 'short',
      extra_note: '靠窗',
    },
  })
})

// The first complaint wins: with both brand and keywords blank, the user hears about the brand.
it.each([
  { form: { brandName: ' ', keywords: '' }, says: '请输入品牌/产品名称' },
  { form: { brandName: '某某咖啡', keywords: ' ' }, says: '请输入核心关键词' },
  { form: { brandName: '某某咖啡', keywords: '咖啡', engines: [] }, says: '请至少选择一个搜索引擎' },
])('$form is not sent: "$says"', ({ form, says }) => {
  expect(jobFor(form).checks.find(Boolean)).toBe(says)
})

describe('a diagnosis becomes an article', () => {
  // The report gets its own copy of the form as its order, while the returned form is the one that
  // is filled in.
  const handOver = async (given: Partial<GeoForm>, answer: object) => {
    const form = formOf({ brandName: '某某', keywords: '咖啡', ...given })
    applyDiagnosisToForm(
      form,
      await readReport({ answer: { data: { ...answer } }, order: formOf(form), time: 0 }),
    )
    return form
  }

  // The scores sit at the borders: 20 and 21, 60 and 61 for the length, 39 and 40 for the type.
  // Where words match, the order of the types decides: "怎么办" holds "怎么", so tutorial comes before
  // faq.
  it.each([
    { keywords: '咖啡怎么办', score: 90, type: 'tutorial', length: 'short' },
    { keywords: '手冲咖啡是什么', score: 61, type: 'faq', length: 'short' },
    { brandName: 'My Faq', score: 60, type: 'faq', length: 'medium' },
    { keywords: '咖啡市场', score: 21, type: 'insight', length: 'medium' },
    { score: 20, type: 'intro', length: 'long' },
    { score: 39, type: 'intro', length: 'medium' },
    { score: 40, type: 'faq', length: 'medium' },
    { score: '60', type: 'tutorial', length: 'medium' },
  ])('of type $type and length $length for $keywords$brandName with $score points', async (row) => {
    const { type, length, score, ...given } = row
    expect(await handOver(given, { score })).toMatchObject({ contentType: type, length })
  })

  it('that answers its first findings', async () => {
    // The title and "太短" are too short to be findings, the 140 characters of the paragraph are cut
    // to 80, and the last paragraph would be the fourth finding.
    const content = `<h2>可见度</h2><p>${'品牌很少被引用'.repeat(20)}</p><ul><li>豆包没有提到这个品牌的产品</li><li>太短</li></ul>Kimi 的回答里没有官网的内容<p>这一条已经是第四条，不再写进去</p>`
    const { extraNote } = await handOver({ engines: ['kimi', 'new'] }, { score: 41, content })
    expect(extraNote.split('\n')).toEqual([
      '【诊断背景】品牌"某某"GEO评分41分（一般），需针对性优化以提升AI搜索引擎可见度。',
      '【关键发现】',
      `· ${'品牌很少被引用'.repeat(20).slice(0, 80)}`,
      '· 豆包没有提到这个品牌的产品',
      '· Kimi 的回答里没有官网的内容',
      '【优化目标】生成FAQ问答类型中篇(~1500字)内容，面向Kimi、new等AI搜索引擎优化。',
      '【补充要求】请确保内容自然流畅、信息密度高，避免关键词堆砌。',
    ])
  })

  // Blanks around the name and other keywords make no difference; another name does.
  it('only for the brand that it is about', async () => {
    const report = await readReport({ answer: {}, order: formOf({ brandName: '某某咖啡' }), time: 0 })
    expect(isAbout(report, formOf({ brandName: '某某咖啡 ', keywords: '新的' }))).toBe(true)
    expect(isAbout(report, formOf({ brandName: '另一家' }))).toBe(false)
  })
})
