/*
 * Puts together marketing texts from fixed sentences, chosen by patterns found in the prompt.
 * Generate knows three kinds of prompt by their wording: a script to liven up, which is free, a
 * draft to rewrite, and otherwise a theme for writeCopy. The headings and brackets in the patterns
 * must be the very ones that the prompts contain, or a prompt is taken for another kind.
 */
import { isMarked } from '../content'
import { charge } from '../points/ledger'
import { prices } from '../points/prices'
import { asText, refuse, refuseInside, type ServiceMethods } from '../service'
import { pause } from '../state'

/**
 * By the style named in the wishes; for a style not listed the text has no opening.
 */
const openings: Record<string, string> = {
  幽默: '先说好，看完别笑出声，不然旁边的人会问你怎么了。',
  惊悚: '凌晨一点，灯忽然暗了一下。先别回头，听我把话说完。',
  写实: '没有滤镜，也没有剧本，这就是上个星期发生的事。',
  离奇: '这件事我讲了三遍，到现在还没有一个人相信。',
  激情: '停下手里的事！接下来的每一秒，都值得你全神贯注！',
  平实: '今天想和你聊一件小事，不长，你慢慢听。',
  热血: '所有人都说算了吧，可我们偏要再试一次！',
}

/** What is told about a theme, by words that it may hold. */
const tales: [about: RegExp, parts: string[]][] = [
  [
    /恋|情书|爱|彩虹/,
    [
      '她每天都坐七点四十那班车，靠窗，耳机只戴一边。他攒了三个月的勇气，才在那个空着的座位上坐下来。',
      '谁也没有先开口。车过第三站，她把另一只耳机递了过来，里面放的正是他昨晚单曲循环的那首歌。',
      '后来他们养成了一个习惯：每天换一个人选歌，谁选的歌让对方笑了，谁就可以少买一次早餐。',
      '有一天她没有来。座位上留着一张纸条：“换了新工作，不顺路了。但是，如果你愿意绕路的话……”',
      '他真的绕了路，多走了四站。后来她问值不值得，他说，那四站是一天里过得最快的四站。',
    ],
  ],
  [
    /AI|人工智能|宇宙|星|末日|梦|时光|人类|幻想|未来/i,
    [
      '公元二一七三年，城市的最后一盏路灯还亮着。修灯的老人说，只要它不灭，走远的人就认得回来的路。',
      '直到有一天，灯光照出了一个不属于这里的影子。它没有恶意，只是小心翼翼地问：“请问，今天是哪一天？”',
      '老人没有回答，只是把自己的怀表递给它。那块表早就停了，停在所有人离开的那个傍晚。',
      '影子把表贴在胸口，滴答，滴答，指针竟然重新走了起来。远处的楼群一扇窗接一扇窗地亮了。',
      '原来它不是来客，而是这座城市自己的记忆。它睡了一百年，只等一个愿意留下来的人把它叫醒。',
    ],
  ],
  [
    /店|咖啡|茶|美食|吃|味|处|铺/,
    [
      '街角有一家小店，门口的灯总是比别家晚关一个钟头。老板说，总有人这个点才下班，总得有个地方坐一坐。',
      '那天进来一个姑娘，什么也没点，就盯着窗外发呆。老板端上一碗热汤，只说了一句：“锅里还有。”',
      '她低头喝了一口，眼泪就掉进了碗里。那是她离家以后，第一次喝到和妈妈做的一样的味道。',
      '临走的时候她要付钱，老板摆摆手，指了指墙上的一排便签：“写一句话就行，留给下一个来的人。”',
      '第二天晚上，一个刚丢了工作的小伙子坐在同一个位子上，抬头看见了那句话：“今天辛苦了，明天会好一点。”',
    ],
  ],
  [
    /护肤|面膜|精华|衣|穿|产品|好物|新品|课|优惠|改写/,
    [
      '我先说结论：它不是什么神奇的东西，但是它把一件小事做得很认真，用过的人都会注意到。',
      '第一个细节是手感。拿在手里不轻不重，打开的时候没有多余的步骤，早上赶时间的人最懂这有多重要。',
      '第二个细节是省心。说明只有三行字，家里的老人看一遍就会，不用你一遍一遍地打电话教。',
      '第三个细节是踏实。成分和用料都写在背面，写得清清楚楚，你可以自己比，比完再决定。',
      '当然它也有缺点，颜色不多，喜欢花哨的朋友可能会觉得素了一点。适不适合，还是看你自己的需要。',
    ],
  ],
  [
    /^/,
    [
      '故事要从一把旧钥匙说起。它被放在门口的信箱里，没有署名，只贴着一张写了地址的小纸条。',
      '地址是城西的一栋老楼，电梯早就停了。他爬上六楼，发现门上的号码和自己小时候的家一模一样。',
      '门开了，屋里没有人，桌上却摆着两副碗筷，汤还冒着热气，收音机里放着二十年前的天气预报。',
      '他坐下来，听见厨房里有人哼歌。那个调子他记得，小时候每次考砸了，妈妈都会哼着它给他热饭。',
      '等他再抬起头，窗外已经天亮了。钥匙还在手里，纸条的背面多了一行字：“有空，常回来看看。”',
    ],
  ],
]

/** Fits every theme, for those who have more time. */
const thoughts = [
  '很多人问我，这样的事情有什么意义。我想，意义不在于结局，而在于有人愿意为它多停留一分钟。',
  '我们总以为大事才会改变一个人，其实不是。真正改变我们的，往往是一句没有说完的话、一盏没有关的灯。',
  '如果换成是你，你会怎么选？先别急着回答，把手机放下三秒钟，想一想最近一次让你心头一动的是什么。',
  '我把这段经历讲给朋友听，他沉默了很久，只回了一句：“原来不止我一个人这样。”这大概就是分享的理由。',
  '日子还是照常过，早高峰照样挤，晚饭照样凉。可是你知道，有些东西不一样了，你走路的时候会抬头看看天。',
  '后来有人把它拍成了照片，有人把它写进了歌里。可我还是觉得，最好的版本，是你现在脑子里的那一个。',
  '所以今天不讲大道理，只留一个小小的约定：下次遇到同样的时刻，别急着走开，给它一点时间。',
]

const endings = [
  '你有过这样的时刻吗？评论区讲给我听。',
  '如果你也想到了一个人，就把这条视频转给他。',
  '点个关注，下一集，我们接着讲。',
]

/** Writes about the theme, as long as it is asked to. Each further text begins elsewhere. */
function writeCopy(prompt: string, count: number) {
  // Without this marker the whole prompt is the theme, and the wishes stay empty.
  const [theme = '', wishes = ''] = prompt.split('\n\n（补充要求：')
  const subject = theme
    .replace(/主题的短视频文案$/, '')
    .split('\n')[0]!
    .slice(0, 30)
  // 约300-500 asks for at least 300 characters; 200 is the measure where nothing is said.
  const shortest = Number(/约(\d+)-/.exec(wishes)?.[1] ?? 200)
  const opening = openings[/文案风格：([^；）]+)/.exec(wishes)?.[1] ?? ''] ?? ''
  // The first match wins, so a love story in a café goes to the love tale. The last pattern fits
  // everything and must stay last, or a theme might find no tale.
  const parts = tales.find(([about]) => about.test(theme))![1]
  const text = [`【${subject}】`, opening].filter(Boolean)
  // A count of 4 takes the second ending, and below it the fifth thought to begin with.
  const ending = endings[count % endings.length]!
  const turn = count % thoughts.length
  // The tale keeps its order. The thoughts are turned round rather than cut, so each comes up once
  // at most.
  for (const part of [...parts, ...thoughts.slice(turn), ...thoughts.slice(0, turn)]) {
    // The ending counts already, line breaks don't. At 250 characters and an ending of 18, a text
    // for 300 gets one more part. If the parts run out first, it stays shorter.
    if (text.join('').length + ending.length >= shortest) break
    text.push(part)
  }
  return [...text, ending].join('\n')
}

/** A text that broke the rules, with marks where it did. */
function rewrite(text: string) {
  const allowed = text.replace(/〔此处原为违规表述〕/g, '用心').trim()
  return `姐妹们，今天分享一个我自己在用的。\n${allowed}\n每个人的感受不一样，适合自己的才重要，先了解再决定。`
}

const { generate: price } = prices.copywriting!.action!

export const copyTextMethods: ServiceMethods = {
  'Copywriting.GetPointsCost': () => ({ points_cost: price }),

  /** Writes a text for a theme. Making a spoken script better is free. */
  'Copywriting.Generate': async ({ account, client, body }) => {
    const prompt = asText(body.prompt)
    if (!prompt) return refuse(400, '请输入主题')
    if (isMarked(prompt)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    const script = /原文案：\n([^]*?)\n\n请直接输出/.exec(prompt)?.[1]
    // Compared with undefined because an empty script is still a script, and mustn't fall through
    // to the part that costs points.
    if (script !== undefined) {
      await pause(client, 1200)
      const content = `大家好！${script.trim()} 听到这里，是不是也有点心动了？咱们评论区聊聊。`
      return { code: 0, data: { content } }
    }
    if (account.points < price!) return refuse(402, '积分不足')
    await pause(client, 4000)
    // Stands before the charge, so this failure takes no points.
    if (prompt.includes('生成失败')) return refuseInside(500, '生成失败，未扣除积分，请重试')
    charge(account, price!, { project_code: 'copywriting', model_display_name: 'AI文案' })
    // The number of copywriting entries in the ledger picks the ending and the first thought.
    const written = account.ledger.filter(({ project_code }) => project_code === 'copywriting').length
    // Stops before the wishes, which would otherwise end up in the rewritten text. An empty draft
    // is treated as a theme.
    const draft = /原稿：\n([^]*?)(?:\n\n（补充要求：[^]*)?$/.exec(prompt)?.[1]
    return { code: 0, data: { content: draft ? rewrite(draft) : writeCopy(prompt, written) } }
  },
}
