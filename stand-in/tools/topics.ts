/*
 * Answers the topic tools from fixed tables: hot lists, news, ready-made lines, riddles and
 * calendar facts. The now of each call takes the place of chance: its minute shifts the hot list
 * and its 700 ms steps pick a line or riddle, so the same moment and request give the same answer.
 * News, holidays, the almanac and past events share dateOf and dayText for their day. Festivals
 * and lunar facts come from lunar-typescript.
 */
import { Lunar, Solar } from 'lunar-typescript'
import { isMarked } from '../content'
import { asNumber, asText, dateText, refuse, type PublicMethods, type ServiceMethods } from '../service'

const sources = ['douyin 抖音', 'weibo 微博', 'toutiao 头条', 'network 全网', 'baidu 百度'].map((source) => {
  const [key = '', name = ''] = source.split(' ')
  return { key, name }
})

const talk = [
  '年轻人开始流行在家做早餐',
  '第一批 00 后开始带父母旅游',
  '小区里的共享工具箱火了',
  '一碗热汤面背后的老店故事',
  '下班后的夜校为什么这么难抢',
  '冬天的第一场雪落在古城墙上',
  '博物馆文创又出新款盲盒',
  '外卖小哥的一天有多少步',
  '县城咖啡馆里的慢生活',
  '这届网友把旧毛衣改成了玩偶',
  '高铁上的静音车厢够用吗',
  '养猫之后我学会了早起',
  '老师傅手工修好一台四十年的缝纫机',
  '奶奶的拿手菜被做成了短视频',
  '城市骑行路线越来越多',
  '毕业生晒出第一份工资的用法',
  '图书馆自习室延长开放时间',
  '阳台种菜三个月的收成',
  '超市临期食品成了新选择',
  '新手如何拍好一条家常菜视频',
  '社区食堂的午饭多少钱一份',
  '一个人旅行要准备什么',
  '周末去哪儿看展',
  '手写信正在悄悄回来',
]
const news = {
  bulletin: [
    '多地发布文旅新政策，周末短途游升温',
    '新一批便民服务上线，办事少跑一趟',
    '冬季用电平稳，多地提醒安全取暖',
  ],
  social: ['志愿者连续十年为老人理发', '菜市场改造后，摊位前多了长椅', '小学生写信建议加装路灯，一周后亮了'],
  internet: ['短视频平台上线新的字幕工具', '多款应用推出长辈模式，字更大了', '国产动画登上多地热播榜'],
}

const minutes = (now: number) => Math.floor(now / 60_000)

/** The order and the heat change from minute to minute. */
function hotList(source: string, now: number) {
  // Each letter of the source adds five, so douyin (30) and weibo (25) show different orders in
  // the same minute.
  const shift = minutes(now) + source.length * 5
  return talk
    .map((title, index) => {
      // Ranks run from 0 to 23 without repeats because 7 and the 24 titles share no factor; a list
      // whose length is a multiple of 7 would give equal ranks. With a shift of 30, index 3 gets
      // (21 + 30) % 24 = 3, a heat of 2,450,000 and the tag 新.
      const rank = (index * 7 + shift) % talk.length
      return {
        rank,
        title,
        hot: Math.round(9_800_000 / (rank + 1)),
        tag: ['爆', '沸', '热', '新'][rank] ?? '',
        trend: ['rise', 'fall', 'same'][index % 3],
      }
    })
    .sort((one, other) => one.rank - other.rank)
}

/** Its day is that in China. */
const dateOf = (now: number) => new Date(dateText(now))
/**
 * The Swedish locale writes year-month-day with leading zeros, the form that the lookup in
 * historyDays depends on.
 */
const dayText = (date: Date) => date.toLocaleDateString('sv-SE')

function newsList(type: string, now: number) {
  const titles = news[type as keyof typeof news] ?? []
  // The times run backwards from 08:10 through 07:11 to 06:12. The hour is built as '0' plus 8 -
  // index, so a list may hold at most nine titles.
  return titles.map((title, index) => ({
    title,
    desc: `${title}。记者走访了解到，这件事就发生在我们身边。`,
    time: `${dayText(dateOf(now))} 0${8 - index}:${10 + index}:00`,
    source: index === 2 ? '' : ['城市晚报', '每日观察'][index],
  }))
}

/** The model answers as it likes: with plain fields, or with everything in the script. */
function analyse(title: string) {
  const analysis = {
    angles: [`从一个普通人的一天讲「${title}」`, '用三个数字说清楚变化', '采访身边的人，问同一个问题'],
    titles: [`${title}，我去看了看`, '原来大家都在这样做', '看完这条，你也想试试'],
    risk: '题材温和，注意不要夸大数字。',
    verify: ['时间和地点是否准确', '引用的说法有没有出处'],
    script: `开场：你有没有发现，${title}？\n展开：说说你看到的第一个细节\n转折：事情没有想的那么简单\n结尾：问观众一个问题`,
  }
  // The title's length picks the form: 5 characters give JSON text in the script, 6 give the same
  // inside a code fence, 7 or 8 give plain fields.
  if (title.length % 4 === 1) return { script: JSON.stringify(analysis) }
  if (title.length % 4 === 2) return { script: `\`\`\`json\n${JSON.stringify(analysis)}\n\`\`\`` }
  return analysis
}

/**
 * Names and keys are paired by position, so both lists must keep the same order and length. The
 * keys also select the entries in lines.
 */
const copyTypes = '朋友圈 彩虹屁 土味情话 精美句子 神回复 打工人语录 小段子 优美诗句'.split(' ')
const copyKeys = 'friend rainbow love sentence reply dgryl mnpara verse'.split(' ')
const lines: Record<string, string[]> = {
  friend: ['把日子过慢一点，晚霞才来得及看。', '今天也有认真吃饭，认真发呆。'],
  rainbow: ['你一开口，连安静都想听下去。', '和你聊天，像给心情开了一扇窗。'],
  love: ['你知道今天的风为什么往这边吹吗？因为我在想你。'],
  sentence: ['山高水长，怕什么来不及，慌什么到不了。'],
  reply: ['「为什么你总是很忙？」「因为我把闲留给了值得的人。」'],
  dgryl: ['闹钟响了三遍，我和床的感情又深了三分。'],
  mnpara: ['楼下卖豆浆的阿姨记住了我的口味，从那天起我再没迟到过。'],
  verse: ['春江潮水连海平，海上明月共潮生。', '人闲桂花落，夜静春山空。'],
}

type Item = [question: string, answer: string, tip?: string]
const items: Record<string, Item[]> = {
  xiehou: [
    ['泥菩萨过江', '自身难保', '泥做的菩萨，一下水就化了'],
    ['小葱拌豆腐', '一清二白'],
  ],
  riddle: [
    ['麻屋子，红帐子，里面住着白胖子', '花生'],
    ['有时落在山腰，有时挂在树梢，有时像面圆镜，有时像把镰刀', '月亮'],
  ],
  zimi: [
    ['一口咬掉牛尾巴', '告', '「牛」去掉尾巴，加上「口」'],
    ['十五天', '胖', '十五天是半个月'],
  ],
  naowan: [
    ['什么东西越洗越脏？', '水'],
    ['什么路最窄？', '冤家路窄'],
  ],
}
/**
 * At 2100 ms the step is 3, which picks the second of two values. An empty list gives undefined,
 * so callers bring their own fallback.
 */
const next = <Value>(values: Value[], now: number) => values[Math.floor(now / 700) % values.length]

/**
 * Keyed by month and day, which the calendar cuts from today's date: '2024-10-01' becomes '10-01'.
 */
const historyDays: Record<string, [year: number, title: string][]> = {
  '01-01': [
    [1801, '天文学家发现第一颗小行星谷神星'],
    [1912, '中华民国临时政府在南京成立'],
  ],
  '04-12': [[1961, '人类第一次进入太空']],
  '07-20': [[1969, '人类第一次登上月球']],
  '10-01': [[1949, '中华人民共和国成立']],
  '10-15': [[2003, '神舟五号载人飞船发射成功']],
}

/**
 * Starts with Sunday, because getDay counts from there.
 */
const weekdays = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']
/**
 * Covers today and the 60 days after it. Days without a festival vanish, and a day with two gives
 * two rows; days tells how far off each is.
 */
function holidays(now: number) {
  return Array.from({ length: 61 }, (_, days) => dateOf(now + days * 86_400_000)).flatMap((date, days) =>
    Solar.fromDate(date)
      .getFestivals()
      .map((holiday) => ({ date: dayText(date), weekday: weekdays[date.getDay()], holiday, days })),
  )
}
function almanac(now: number) {
  // Of several festivals only one is shown, and lunar ones come before solar ones.
  const lunar = Lunar.fromDate(dateOf(now))
  return {
    date: dayText(dateOf(now)),
    lunar_text: `${lunar.getMonthInChinese()}月${lunar.getDayInChinese()}`,
    shengxiao: lunar.getYearShengXiao(),
    festival: [...lunar.getFestivals(), ...lunar.getSolar().getFestivals()][0] ?? '',
    jieqi: lunar.getJieQi(),
    fitness: lunar.getDayYi().join(' '),
    taboo: lunar.getDayJi().join(' '),
    chongsha: `冲${lunar.getDayChongShengXiao()} 煞${lunar.getDaySha()}`,
  }
}

export const publicTopicMethods: PublicMethods = {
  'Tool.HotSources': () => ({ sources }),
  'Tool.HotList': ({ body, now }) => ({
    list: hotList(asText(body.source), now).slice(0, asNumber(body.limit, 30)),
    updated_at: minutes(now) * 60,
  }),
  'Tool.News': ({ body, now }) => ({ list: newsList(asText(body.type), now), updated_at: minutes(now) * 60 }),
  'Tool.CopyTypes': () => ({
    types: copyKeys.map((key, index) => ({ key, name: copyTypes[index], desc: '' })),
  }),
  'Tool.Copywriting': ({ body, now }) => ({
    content: next(lines[asText(body.type)] ?? [], now) ?? '',
    source: '公开素材库',
  }),
  'Tool.Interact'({ body, now }) {
    // An unknown type leaves all three fields undefined; an item without a tip lacks only that
    // one.
    const [question, answer, tip] = next(items[asText(body.type)] ?? [], now) ?? []
    return { question, answer, tip }
  },
  'Tool.Calendar'({ body, now }) {
    if (body.type === 'almanac') return almanac(now)
    if (body.type === 'holidays') return { list: holidays(now) }
    const events = historyDays[dayText(dateOf(now)).slice(5)] ?? []
    return { list: events.map(([year, title]) => ({ date: `${year}-01-01`, title })) }
  },
}

export const topicMethods: ServiceMethods = {
  'Tool.AnalyzeHot'({ body }) {
    const title = asText(body.title)
    if (isMarked(title)) return refuse(2002, '该话题暂不支持拆解')
    return analyse(title)
  },
}
