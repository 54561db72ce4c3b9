/*
 * Converts short texts and checks advertising copy, without keeping anything between calls. The
 * text tool picks a converter by the action in the body, and each converter loads its library only
 * when it runs. The quality check works on fixed tables alone: it collects banned words, corrects
 * known typos and suggests tags by topic.
 */
import { asText, type Call, type PublicMethods, refuse } from '../service'

const converters: Record<string, (call: Call['body']) => Promise<object>> = {
  async convert({ text, dir }) {
    const { Converter } = await import('opencc-js')
    // Only '1' means traditional to simplified; any other dir converts the opposite way.
    const convert =
      asText(dir) === '1' ? Converter({ from: 't', to: 'cn' }) : Converter({ from: 'cn', to: 't' })
    return { out: convert(String(text)) }
  },
  async pinyin({ text }) {
    const { pinyin } = await import('pinyin-pro')
    const read = (pattern: 'pinyin' | 'first') =>
      pinyin(asText(text), {
        pattern,
        toneType: pattern === 'first' ? 'none' : 'symbol',
        nonZh: 'consecutive',
      })
    // 你好 gives 'nǐ hǎo' and the initials 'nh', since the spaces between initials are removed.
    return { pinyin: read('pinyin'), jianxie: read('first').replace(/\s/g, '') }
  },
  async money({ money, unit }) {
    const [chinese, english] = await Promise.all([import('n2words/zh-Hans-CN'), import('n2words/en-US')])
    const amount = asText(money)
    // For usd, the Chinese currency word becomes 美元. The pattern has no g flag, so only its first
    // match is replaced.
    const inUnit = unit === 'usd' ? (text: string) => text.replace(/[元圆]/, '美元') : (text: string) => text
    const inEnglish = english.toCurrency(amount)
    return {
      cn: inUnit(chinese.toCurrency(amount, { formal: false })),
      fn: inUnit(chinese.toCurrency(amount)),
      en: unit === 'usd' ? inEnglish : inEnglish.replace(/dollars?/, 'yuan').replace(/cents?/, 'fen'),
    }
  },
}

/** What advertising may not say. */
const banned =
  /国家级|世界级|最高级|全网最低价?|销量第一|第一品牌|史上最低价?|百分之百|100%|绝对|顶级|极品|万能|首选|唯一|最[好佳优新低高大强]|第一/g
/** As written, and as it should be. */
const typos: [wrong: string, right: string][] = [
  ['帐号', '账号'],
  ['既使', '即使'],
  ['因该', '应该'],
  ['必竟', '毕竟'],
  ['在次', '再次'],
  ['做为', '作为'],
  ['的的', '的'],
]
/**
 * The order matters: when several topics fit, tags of the earlier ones survive the cut to six.
 */
const topics: [about: RegExp, tags: string[]][] = [
  [/护肤|面膜|精华|皮肤/, ['护肤', '好物分享', '变美日记']],
  [/吃|喝|茶|咖啡|味/, ['美食推荐', '探店', '今天吃什么']],
  [/衣|裙|穿/, ['穿搭', '今日穿搭', '显瘦']],
  [/价|优惠|买|购/, ['好物推荐', '省钱攻略']],
]

/** Texts that the service converts or checks for the small tools. */
export const textToolMethods: PublicMethods = {
  async 'Tool.TextTool'({ body }) {
    const convert = converters[asText(body.action)]
    if (!convert) return refuse(400, '不支持的转换')
    const amount = asText(body.money)
    // Only digits with at most one point pass, so '-3', '1,000' and '1e5' are refused before a
    // library sees them.
    if (body.action === 'money' && !/^\d*\.?\d*$/.test(amount)) return refuse(400, '金额格式不正确')
    return convert(body)
  },

  'Tool.QualityCheck'({ body }) {
    const text = asText(body.text)
    if (!text) return refuse(400, '请输入要检测的内容')
    // Repeats are reported once. In the pattern 第一品牌 stands before 第一, so the longer phrase is
    // reported whole.
    const words = [...new Set(text.match(banned) ?? [])]
    const found = typos.filter(([wrong]) => text.includes(wrong))
    const corrected = found.reduce((result, [wrong, right]) => result.replaceAll(wrong, right), text)
    const tags = topics.flatMap(([about, names]) => (about.test(text) ? names : []))
    // An empty result means that no typo was found. A doubled character such as 的的 is reported as
    // 的 with an empty fix, which stands for dropping one of the two.
    return {
      violation: { pass: !words.length, words },
      correct: {
        result: found.length ? corrected : '',
        items: found.map(([wrong, right]) =>
          wrong === right + right ? { ori: right, fix: '' } : { ori: wrong, fix: right },
        ),
      },
      tags: tags.slice(0, 6).map((tag) => ({ tag: `#${tag}` })),
    }
  },
}
