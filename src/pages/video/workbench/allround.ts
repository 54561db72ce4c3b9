import { priceAhead } from '@/points/priceAhead'
import { hasPoints, passesWords } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { choices } from '@/ui/form/choices'
import { asNumber, asRecord, type Fields } from '@/utils/values'
import { emptyFacts, emptySlots, factsToRead, readFacts, readSlots } from './references'
import { buildCreateDraftRequest } from './storyboard'

export const ideaLength = 1000

const lengthNames: Record<number, string> = { 15: '15 秒', 30: '30 秒', 60: '1 分钟', 180: '3 分钟' }
export const nameOfLength = (seconds: number) => lengthNames[seconds] ?? `${seconds} 秒`
export const lengths = choices([15, 30, 60, 180], nameOfLength)
/** The service plans some shots more or less than asked for. */
const nearestLength = (seconds: number) =>
  lengths
    .map(({ value }) => value)
    .reduce((one, other) => (Math.abs(other - seconds) < Math.abs(one - seconds) ? other : one))

/** Points for a storyboard; our own until the service has told its price. */
const planPrice = (quote?: Fields) => {
  const price = asNumber(quote?.plan_points)
  return Math.round(price > 0 ? price : 10)
}

/** What the film will cost at the recommended resolution, once the service has told its rates. */
export const filmAhead = (seconds: number, quote?: Fields) =>
  priceAhead('成片', Math.ceil(seconds * asNumber(asRecord(quote?.unit_points)['720P'])))

/** Has a storyboard made of an idea. The film itself is made on the workbench. */
export const allround = defineStudio({
  form: { idea: '', duration: 30, slots: emptySlots(), facts: emptyFacts() },
  takes: {
    /** A film that is made again brings all that its user had added to its idea, and costs about what it did. */
    given(form, { prompt, slots, facts, duration }) {
      if (prompt) form.idea = prompt.slice(0, ideaLength)
      if (slots) form.slots = readSlots(slots)
      if (facts) form.facts = readFacts(facts)
      if (duration) form.duration = nearestLength(asNumber(duration))
    },
  },
  quote: () => ({ method: 'Generate.GetWorkPrice', body: {} }),

  job: ({ idea, duration, slots, facts }, _prices, quote) => ({
    price: planPrice(quote),
    checks: [
      !idea.trim() && '先写一句创作需求，AI 才知道要生成什么',
      hasPoints,
      passesWords([['创作需求', idea], ...factsToRead(facts)], 'Hotcopy.Shots'),
    ],
    request: {
      method: 'Generate.CreateWorkDraft',
      body: buildCreateDraftRequest(idea.trim(), duration, { slots, facts }),
      needsId: true,
    },
    success: {
      text: '分镜预计需要 30 秒~1 分钟生成。完成后请在作品页查看分镜与参数，确认后再生成成片。',
      again: '再写一条',
      clears: ['idea'],
    },
    works: { nav: 'works' },
  }),
})

export const ideaPolish = {
  label: 'AI 优化描述',
  instruction:
    '请把下面这段短视频创作想法改写成更清晰、更适合AI视频分镜的描述。保留原本意图，补全「主体、动作、场景、镜头、光线、风格」，只输出改写后的描述正文，不要解释、不要加标题：\n\n',
  busy: 'AI 正在优化描述',
  missing: '请先输入创作想法',
  done: '已优化描述',
}

export const quickTemplates = [
  {
    title: '好物种草',
    prompt:
      '一条 30 秒的好物种草视频，年轻女孩坐在家里的窗边，一边展示手里的产品一边讲它的三个卖点，镜头缓缓推近，自然光，清新生活感',
  },
  {
    title: '产品展示',
    prompt:
      '一件产品在深色背景前缓缓旋转，光带沿着轮廓流动，镜头环绕后切到材质细节的微距特写，冷暖对比的棚拍光，三维渲染的广告质感',
  },
  {
    title: '门店探访',
    prompt:
      '镜头跟着顾客推门走进一家街角小店，依次扫过店内陈设和招牌商品，店员微笑着打招呼，旁白边走边讲，手持跟拍，暖色灯光，真实探店感',
  },
  {
    title: '美食慢镜头',
    prompt:
      '厨师把刚出锅的菜肴轻轻摆盘，热气缓缓升起，酱汁沿着边缘流下，微距特写配合慢动作，镜头由近拉远，暖色侧光，诱人的美食广告质感',
  },
  {
    title: '都市雨夜',
    prompt:
      '一个人撑着伞走过霓虹闪烁的雨夜街头，积水倒映着招牌的灯光，行人从身边匆匆而过，镜头从侧面跟拍，蓝紫色光影，文艺电影的质感',
  },
  {
    title: '国风山水',
    prompt:
      '水墨般的群山云雾缭绕，一位白衣剑客独自立在崖边，身后瀑布飞流直下，夕阳染红衣角，镜头缓缓环绕，慢动作，东方美学的留白意境',
  },
  {
    title: '科技感开场',
    prompt:
      '未来感的空间里光线沿着墙面流动，主角背对镜头站在中央，随后缓缓转身看向镜头，镜头快速推近，冷蓝色调，金属与玻璃的科幻质感',
  },
  {
    title: '温馨家庭',
    prompt:
      '周末午后的客厅里，一家人围坐在沙发上，孩子笑着扑进妈妈怀里，爸爸端来水果，镜头缓慢横移，阳光透过窗帘，暖色调的温馨家庭短片',
  },
]
