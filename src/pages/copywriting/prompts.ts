/** What a text is written about, and how. */
export interface CopyOrder {
  theme: string
  style: string
  duration: string
}

/** The last one leaves it to the theme. */
export const styleList = ['幽默', '惊悚', '写实', '离奇', '激情', '平实', '热血', '自定义']
/** The first one leaves it open. */
export const durationList = ['不限', '1分钟左右', '2分钟左右', '3分钟以上']

/** How much is said in a video of this length. A link may name other lengths than the form. */
const durationWordRanges: [fragment: string, range: string][] = [
  ['30秒', '120-150字'],
  ['1分钟', '200-250字'],
  ['2分钟', '400-500字'],
  ['3分钟', '600-750字'],
  ['5分钟', '1000-1250字'],
]

function lengthFor(duration: string) {
  const [, range] = durationWordRanges.find(([fragment]) => duration.includes(fragment)) ?? []
  return range ? `篇幅：约${range}（对应${duration}的视频）` : `篇幅：适配${duration}的视频`
}

export function buildPrompt({ theme, style, duration }: CopyOrder) {
  const requirements = [
    style && style !== '自定义' && `文案风格：${style}`,
    duration && duration !== '不限' && lengthFor(duration),
  ].filter(Boolean)
  return [theme.trim(), requirements.length && `（补充要求：${requirements.join('；')}）`]
    .filter(Boolean)
    .join('\n\n')
}

const beforeText = '\n\n原稿：\n'
/** The theme for a text that broke the advertising law, with marks where it did. */
export const buildRewritePrompt = (text: string) => `把下面这版文案改写成符合广告法的版本：
1. 去掉绝对化用语、夸大功效和任何疗效承诺，涉及效果一律改为中性描述；
2. 保留原稿的卖点和信息，改成口语化、可直接发布的短视频文案；
3. 原文中标着〔此处原为违规表述〕的位置，用合规说法替代或直接删掉。${beforeText}${text}`
export const isRewritePrompt = (theme: string) => theme.includes(beforeText)
