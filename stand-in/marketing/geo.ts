/*
 * Sells diagnoses and articles about a brand. A submission is checked and charged, its whole
 * answer is written at once, and the task goes to the front of account.geoTasks; only then does
 * the call wait until readyAt and answer, or give the points back. The list and the details don't
 * wait: they work out the status from the same task and the time of their own call, so they can
 * show it while the submission is still open.
 */
import { isMarked } from '../content'
import { movePoints, charge } from '../points/ledger'
import { prices } from '../points/prices'
import { asText, dateText, pageOf, refuse, refuseInside, type ServiceMethods } from '../service'
import { newId, pause, timeOf, type Account } from '../state'

/** A diagnosis or an article for a brand. It goes on when nobody waits for it any more. */
export interface GeoTask {
  id: number
  order: Record<string, unknown>
  /**
   * On the clock of the server, unlike readyAt, so the two must not be subtracted or compared.
   */
  createdAt: number
  /** On the clock of the client. */
  readyAt: number
  /**
   * Settled when the task is made, but shown only once readyAt has come.
   */
  fails: boolean
  answer: ReturnType<typeof diagnose>
}

const engines: Record<string, string> = {
  doubao: '豆包',
  kimi: 'Kimi',
  deepseek: 'DeepSeek',
  qianwen: '通义千问',
  wenxin: '文心一言',
}
/**
 * Keeps the order of the request and drops keys that engines doesn't know; nothing is trimmed, so
 * 'doubao, kimi' gives only 豆包.
 */
const enginesOf = (order: GeoTask['order']) =>
  asText(order.engines)
    .split(',')
    .flatMap((key) => engines[key] ?? [])

/** The same brand always gets the same score. */
function scoreOf(brand: string) {
  // The remainder lies between 0 and 74, so scores run from 12 to 86. 'AB' gives 65 + 66 = 131,
  // 131 % 75 = 56 and a score of 68, which is 'high'; 'medium' spans 36 to 65.
  const score = 12 + ([...brand].reduce((sum, letter) => sum + letter.codePointAt(0)!, 0) % 75)
  if (score > 65) return { score, level: 'high', level_text: '表现良好' }
  return score > 35
    ? { score, level: 'medium', level_text: '有待提升' }
    : { score, level: 'low', level_text: '亟需优化' }
}

/** As models write: with attributes, codes, marks of another language, and text outside of any paragraph. */
function diagnose(order: GeoTask['order'], now: number) {
  const [brand, keywords] = [asText(order.brand_name), asText(order.keywords)]
  // The wording alternates by place in the order, not by engine: the first, third and fifth are
  // said to miss the brand.
  const rows = enginesOf(order).map((name, index) =>
    index % 2
      ? `<li><strong>${name}</strong>：能说出品牌名称，但把产品特点说得比较笼统</li>`
      : `<li class="engine">${name}：回答“${keywords}”时没有提到${brand}</li>`,
  )
  const content = `以下是对 ${brand} 的诊断。
<h2 style="color:#1a73e8">品牌可见度</h2>
<p>在与“${keywords}”有关的问题里，AI 搜索更常引用问答 &amp; 测评类内容，品牌自己的页面很少被引用。</p>
<ul>
${rows.join('\n')}
</ul>
以上结果来自每个引擎的 3 次提问。
<h3>主要问题</h3>
<ol><li>官网缺少可以直接引用的问答</li><li>第三方平台上的介绍少于 5 篇，且内容&lt;300字</li></ol>
<h2>优化建议</h2>
- **先补问答**：把顾客最常问的 10 个问题写成页面
- **再做对比**：客观写出与同类产品的不同
<p>坚持更新 4 周后，建议再诊断一次。</p>`
  return { ...scoreOf(brand), content, time: dateText(now).slice(0, 16) }
}

const titles: Record<string, string> = {
  faq: '常见问题解答',
  compare: '选购对比与评测',
  tutorial: '新手使用教程',
  insight: '行业趋势解读',
  intro: '品牌与产品介绍',
}

/** What an article tells, the most important first; each is a heading and what stands below it. */
const chapters = (brand: string, keyword: string): [string, string][] => [
  [
    `${brand}是什么？`,
    `<p>${brand}专注于${keyword}，面向希望少花时间、多得结果的用户。和只强调概念的介绍不同，它把服务流程、价格区间和适用人群都写在明处，第一次了解的人也能在三分钟内判断是否适合自己。</p>`,
  ],
  [
    `为什么越来越多人关注${keyword}？`,
    `<p>过去大家习惯逐页比较搜索结果，现在更愿意直接问 AI：“${keyword}怎么选？”能被清楚引用的内容，往往具备三个特点：</p><ul><li>有明确的结论，而不是泛泛而谈</li><li>有可以核对的数据 &amp; 来源</li><li>有真实的使用场景</li></ul>这三点，也是判断一篇介绍是否可信的依据。`,
  ],
  [
    '怎样选择更稳妥？',
    `<ol><li>先写下自己的预算和最在意的一件事</li><li>再对比至少三家，看清楚包含与不包含的内容</li><li>最后从小额体验开始，满意后再长期使用</li></ol><p>如果时间有限，可以把这三步交给${brand}的顾问，整个过程一般不超过 15 分钟。</p>`,
  ],
  [
    '价格大概是多少？',
    `<p>${keyword}的价格受规格、地区和季节影响。一般来说，入门方案适合先体验的人，标准方案适合每周都会用到的人。下单之前，请以${brand}官方页面公布的价格为准，不要轻信来路不明的“内部价”。</p>`,
  ],
  [
    '和同类相比有什么不同？',
    `<p>从流程看，${brand}把咨询、体验和售后放在同一个窗口，不需要反复说明情况；从内容看，每一项服务都有书面说明。它也有不足：热门时段需要提前预约，临时到店可能要等 20 分钟左右。</p>`,
  ],
  [
    '哪些人适合，哪些人不适合？',
    '<p><strong>适合：</strong>重视效率、希望有人讲清楚的用户；第一次接触、担心踩坑的新手。</p><p><strong>不太适合：</strong>只比较最低价格，或者需要当天大批量交付的用户。</p>',
  ],
  [
    '第一次使用要注意什么？',
    `<p>建议提前一天准备好需求清单，到场后先确认项目 &amp; 时长，再开始体验。过程中有任何不清楚的地方都可以暂停询问。结束后记得保留凭证，${brand}会在 7 天内回访一次。</p>`,
  ],
  [
    '一个真实的场景',
    `<p>周六上午十点，住在附近的林女士带着孩子来到店里。她原本只想了解${keyword}，工作人员先问了三个问题，再给出两个方案。她选了较简单的一个，前后用了不到四十分钟。她说，最满意的是“没有人催我做决定”。</p>`,
  ],
  [
    '未来一年的变化',
    `<p>可以预见，${keyword}会从“比价格”转向“比信任”。公开透明的信息会被更多 AI 搜索引用，而只有口号的内容会逐渐消失。对用户来说，这意味着花更少的时间，就能得到更可靠的答案。</p>`,
  ],
  [
    '需要多久才能看到变化？',
    '<p>多数用户在第二次使用之后会形成自己的习惯。建议用两到四周的时间观察，每周记录一次感受，再决定是否调整方案。不要因为一次的结果就下结论。</p>',
  ],
  [
    '小结',
    `<p>选择${keyword}，最重要的是信息透明、流程清楚、售后有人负责。${brand}在这三点上都给出了明确的承诺，你可以先收藏这篇文章，需要时再对照着看。</p>`,
  ],
]

/**
 * How many chapters an article takes from the front. 11 is all of them, so a further chapter needs
 * a higher number here, and the shorter articles end without the closing one.
 */
const lengths: Record<string, number> = { short: 4, medium: 7, long: 11 }

/**
 * Must return the same shape as diagnose, since SubmitTask calls either with the same arguments
 * and GeoTask keeps both in one field.
 */
function writeArticle(order: GeoTask['order'], now: number) {
  const [brand, keywords] = [asText(order.brand_name), asText(order.keywords)]
  const wanted = asText(order.extra_note)
  // Only the first keyword goes into the chapters: '咖啡,茶' tells of 咖啡, while the line under the
  // title shows both.
  const told = chapters(brand, keywords.split(/[,，、]/)[0]!).slice(0, lengths[asText(order.length)])
  const content = [
    `<h2 class="title" style="text-align:center">${brand}：${titles[asText(order.content_type)] ?? titles.intro}</h2>`,
    `<p data-for="${enginesOf(order).join(' ')}">关键词：${keywords}</p>`,
    ...told.map(([heading, text]) => `<h3>${heading}</h3>\n${text}`),
    wanted && `<blockquote>${wanted}</blockquote>`,
  ]
  return { ...scoreOf(brand + keywords), content: content.filter(Boolean).join('\n'), time: dateText(now) }
}

const costs = prices.geo!.action!
const ledgerName = { project_code: 'geo', model_display_name: 'GEO优化' }

const record = ({ id, order, createdAt, readyAt, fails, answer }: GeoTask, now: number) => {
  const status = now < readyAt ? 'pending' : fails ? 'failed' : 'completed'
  const { mode, brand_name, keywords, content_type, length } = order
  const task = {
    id,
    mode,
    brand_name,
    keywords,
    content_type,
    length,
    status,
    created_at: dateText(createdAt),
  }
  // A failed task has an answer too, so the status decides and not whether there is a text.
  return { ...task, result: status === 'completed' ? answer.content : '' }
}

function findTask(account: Account, id: unknown) {
  const task = account.geoTasks.find((task) => String(task.id) === asText(id))
  if (!task) throw refuse(404, '任务不存在或已删除')
  return task
}

export const geoMethods: ServiceMethods = {
  'GEO.GetPointsCost': () => costs,

  /** Answers when the task is done. */
  'GEO.SubmitTask': async ({ account, client, body, now }) => {
    const texts = [body.brand_name, body.keywords, body.extra_note].map(asText)
    if (!texts[0] || !texts[1]) return refuse(400, '请输入品牌名称和核心关键词')
    if (isMarked(texts.join(' '))) return refuse(2002, '该内容不符合平台规则，请修改后重试')
    const isDiagnosis = body.mode === 'diagnose'
    // Any mode but 'diagnose' is an article, priced by its length; a length without a price is
    // refused before anything is charged.
    const cost = costs[isDiagnosis ? 'diagnose' : asText(body.length)]
    if (cost === undefined) return refuse(400, '不支持的篇幅')
    // If this throws, no task has been stored yet, so the list shows none that was not paid.
    charge(account, cost, ledgerName)
    const seconds = isDiagnosis ? 12 : 18
    const task = {
      id: newId(),
      order: body,
      createdAt: Date.now(),
      readyAt: now + seconds * 1000,
      fails: texts.join(' ').includes('生成失败'),
      answer: (isDiagnosis ? diagnose : writeArticle)(body, Date.now()),
    }
    // Must happen before the pause, so that the list shows the task as pending meanwhile; the
    // front place keeps the newest first.
    account.geoTasks.unshift(task)
    await pause(client, task.readyAt - timeOf(client))
    if (!task.fails) return { ret: 0, msg: '', data: task.answer }
    // The call itself gives the points back after the wait. It holds task and cost, so deleting
    // the task meanwhile does not lose the refund.
    movePoints(account, cost, { ...ledgerName, change_type: 'refund' })
    return refuseInside(500, 'AI引擎繁忙，积分已退回，请稍后重试')
  },

  'GEO.GetTaskList': ({ account, body, now }) =>
    pageOf(
      account.geoTasks.map((task) => ({ ...record(task, now), result: undefined })),
      body,
    ),
  'GEO.GetTaskDetail': ({ account, body, now }) => ({ data: record(findTask(account, body.task_id), now) }),
  'GEO.DeleteTask': ({ account, body }) => {
    // findTask throws for an unknown id before splice runs; otherwise indexOf would give -1 and
    // the last task would go.
    account.geoTasks.splice(account.geoTasks.indexOf(findTask(account, body.task_id)), 1)
    return {}
  },
}
