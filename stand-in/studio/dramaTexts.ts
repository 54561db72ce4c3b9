/**
 * Writes drama scripts from fixed stock and takes scripts apart into people, places, props,
 * episodes and shots. `planDrama` writes a plain text and parses it again, while `readScript`
 * parses a pasted one, so both give the same shape through `takeApart`. A world, chosen by words
 * in the genre and the text, supplies the cast and fills in what a script leaves open. Nothing is
 * random or stored: the same order and version give the same script. Whatever `writeScript` puts
 * out must therefore keep matching the patterns that `takeApart` reads with.
 */
interface World {
  /** Words of a genre or an idea that belong here. */
  suits: RegExp
  /**
   * The first is the lead of every written script, and the others take turns beside them by
   * episode. At least two are needed, as the turn is taken modulo the length less one.
   */
  people: [name: string, gender: string, age: number, description: string, look: string][]
  /**
   * The type has to start with 内 or 外, because `writeScript` puts that one character into the
   * place line and `placeLine` reads it back. The name must fit that pattern too: 2 to 12
   * characters without spaces, colons or middle dots.
   */
  places: [name: string, type: string, description: string][]
  props: [name: string, description: string][]
}

/**
 * The first match wins, so the order counts. The last pattern matches any text, which is why
 * `worldOf` always finds a world; a new one has to stand before it.
 */
const worlds: World[] = [
  {
    suits: /古装|奇幻|江湖|剑客|皇帝|王妃/,
    people: [
      ['沈青', '女性', 22, '来历不明的女剑客，话少，只信手里的剑', '白衣束发，眉眼清冷，腰间一把长剑'],
      ['顾长风', '男性', 27, '丢了记忆的将军，总在夜里听见战鼓', '玄色长袍，高束黑发，左眉有一道浅疤'],
      ['云姑姑', '女性', 50, '山中茶棚的老板娘，什么人都见过', '灰蓝布衣，银簪挽发，笑起来眼角有细纹'],
      ['小满', '女性', 16, '茶棚里的小丫头，爱问为什么', '鹅黄短衫，双髻，圆脸大眼睛'],
    ],
    places: [
      ['云海山门', '外景', '石阶没入云里，远山像一笔淡墨'],
      ['茶棚', '内景', '竹帘半卷，炉上的水刚开'],
      ['寒月湖', '外景', '湖面如镜，倒着整座雪山'],
      ['长街夜市', '外景', '灯笼一盏接一盏，照亮湿漉漉的青石'],
    ],
    props: [
      ['断剑', '剑身缺了一角，刻着半个名字'],
      ['旧玉佩', '两半合起来才是一轮满月'],
    ],
  },
  {
    suits: /科幻|机器人|太空|飞船/,
    people: [
      ['小满', '女性', 27, '插画师，嘴硬心软，见不得旧东西被丢掉', '红棕色齐肩短发，珊瑚色毛衣，金色圆耳钉'],
      ['阿铁', '男性', 20, '失忆的旧机器人，说话礼貌得过分', '白色圆角机身，深蓝屏幕脸，橙色手脚'],
      ['周屿', '男性', 30, '旧物修理铺的老板，父亲留给他一个秘密', '黑色短发，深色工装围裙，眼神温和'],
      ['秋奶奶', '女性', 70, '每天傍晚到湖边等一个朋友', '银色盘发，墨绿羊毛披肩，手里握着一张合影'],
    ],
    places: [
      ['雨夜霓虹街', '外景', '霓虹倒映在积水里，行人匆匆，只有一把红伞停下'],
      ['小满的家', '内景', '午后阳光铺满地毯，墙上挂着没画完的远山'],
      ['旧物修理铺', '内景', '货架堆满旧收音机，空气里有松香味'],
      ['雪山湖', '外景', '湖面静得像一块玻璃，倒着整座雪山'],
      ['海边公路', '外景', '落日贴着海面，一辆旧皮卡慢慢开过'],
      ['山顶车站', '外景', '末班缆车停着，长椅上落了一层雪'],
    ],
    props: [
      ['红伞', '伞骨断过一根，缠着胶带'],
      ['褪色的合影', '两个人和一台机器人，背面写着湖的名字'],
      ['蓝色芯片', '胸口里唯一没坏的零件，会发光'],
    ],
  },
  {
    suits: /^/,
    people: [
      ['林夏', '女性', 26, '刚被辞退的设计师，表面平静，心里不服输', '黑色长发，米色风衣，眼神坚定'],
      ['陆川', '男性', 29, '话不多的咖啡店主，藏着另一个身份', '短发，深灰衬衫，袖口卷到手肘'],
      ['周敏', '女性', 34, '雷厉风行的总监，最怕别人提起从前', '齐耳短发，白色西装，红色口红'],
      ['老陈', '男性', 60, '楼下的保安，知道每个人几点回家', '花白头发，藏蓝制服，笑容憨厚'],
    ],
    places: [
      ['街角咖啡店', '内景', '暖黄灯光，窗上凝着水汽'],
      ['霓虹街头', '外景', '雨刚停，招牌倒映在积水里'],
      ['林夏的家', '内景', '落地窗边堆着没拆的纸箱'],
      ['海边栈道', '外景', '落日把海面染成金色'],
    ],
    props: [
      ['旧画稿', '右下角的签名被人涂掉了'],
      ['黑色雨伞', '伞柄上刻着一个日期'],
    ],
  },
]
const worldOf = (words: string) => worlds.find(({ suits }) => suits.test(words))!

const episodeTitles = ['不速之客', '旧照片的秘密', '谁在说谎', '回不去的路', '最后的约定']
/** What happens in any story: A and B are two of its people. */
const scenes: [action: string, line: string][] = [
  ['A独自走来，脚步越来越慢，忽然停下', '有人来过这里。'],
  ['B从阴影里走出来，两人隔着几步对望', '我等你很久了。'],
  ['A别过脸，手指攥紧了衣角', ''],
  ['B把一件旧东西放到A手心', '你还记得它吗？'],
  ['A的眼眶慢慢红了，却笑了一下', '原来一直是你。'],
  ['风吹过来，远处的灯一盏盏亮起', ''],
  ['B转身要走，A一把拉住', '这一次，把话说完。'],
  ['A和B并肩站着，谁也没有先开口', ''],
]

export interface DramaOrder {
  idea: string
  genre: string
  episodes: number
  /** Of one episode. */
  seconds: number
}

/**
 * Commas count as ends too, so an idea falls into clauses that can be spread over the shots.
 */
const sentenceEnd = /[，。！？；：\n]/

/** Writes a script in the form in which people paste theirs. `version` tells the same idea anew. */
function writeScript({ idea, episodes, seconds }: DramaOrder, { people, places }: World, version: number) {
  const sentences = idea.split(sentenceEnd).filter((sentence) => sentence.trim())
  const start = sentences[0] ?? idea
  // A first clause of more than 16 characters is too long for a title; the names of the first two
  // people replace it, as in 小满与阿铁.
  const name = start.length <= 16 ? start : `${people[0]![0]}与${people[1]![0]}`
  const lines = [
    `《${name}${version ? `·新编${version}` : ''}》`,
    `故事梗概：${idea.replaceAll(/\s+/g, ' ')}`,
  ]
  // One shot for about five seconds: 30 seconds give 6 shots, and a very short episode still gets
  // one.
  const count = Math.max(1, Math.round(seconds / 5))
  /** The idea is told from the first shot to the last. */
  const partAt = (shot: number) =>
    sentences
      .filter((_, place) => Math.floor((place * count * episodes) / sentences.length) === shot)
      .join('，')
  for (let episode = 0; episode < episodes; episode++) {
    lines.push(`第${episode + 1}集 ${episodeTitles[(episode + version) % episodeTitles.length]}`)
    for (let shot = 0; shot < count; shot++) {
      // The place changes after three shots, and each episode starts one place further on than the
      // last. The place line is written only at the change, since `takeApart` keeps a place until
      // the next one.
      const place = places[(episode + Math.floor(shot / 3)) % places.length]!
      if (shot % 3 === 0) lines.push(`${place[0]} ${episode % 2 ? '日' : '夜'} ${place[1][0]}`)
      // With four people, the second role goes to numbers 1, 2, 3 and then 1 again.
      const [first, second] = [people[0]![0], people[1 + (episode % (people.length - 1))]![0]]
      const [action, line] = scenes[(episode * count + shot + version) % scenes.length]!
      // With two clauses and 3 episodes of 6 shots, the clauses fall on shots 0 and 9 of 18, the
      // latter being the fourth shot of the second episode. If there are more clauses than shots,
      // some share one.
      const told = partAt(episode * count + shot)
      // Only the action has its letters replaced; an A or B in the user's idea stays as written.
      lines.push((told ? `${told}。` : '') + action.replaceAll('A', first).replaceAll('B', second))
      if (line) lines.push(`${shot % 2 ? second : first}：${line}`)
    }
  }
  return lines.join('\n')
}

/**
 * The number only marks the line as a heading. `takeApart` counts episodes by their order instead.
 */
const heading = /^第\s*([\d一二三四五六七八九十百]+)\s*[集话章]\s*[：:]?\s*(.*)$/
/** "客厅 夜 内", "【天台·夜·外】" or "场景：客厅 日". */
const placeLine =
  /^【?(?:(?:场景|地点)[：:]\s*)?([^\s·：:]{2,12})[\s·]+(?:清晨|日|夜|黄昏|傍晚)(?:[\s·]+(内|外)景?)?】?$/
/**
 * Allows a note in brackets, as in `小满（小声）：你好`. The limit of six characters keeps longer phrases
 * before a colon from passing as speakers.
 */
const spoken = /^([^\s：:，。（(]{1,6})(?:[（(][^）)]*[）)])?[：:]\s*(.+)$/
/**
 * Tested anywhere in the words before a colon, so `故事梗概：` and `主要人物：` don't become speakers.
 */
const labels = /梗概|简介|人物|角色|场景|地点|道具|时间|类型|剧名|主题|集数|旁白/
const sizes = ['全景', '中景', '近景', '特写']
const emotions = ['孤独', '好奇', '温暖', '动容', '期待']
const lengths = [4, 5, 5, 6]

/** Takes a script apart: its people, places, props, episodes and shots. */
function takeApart(text: string, world: World) {
  const lines = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
  const title = /《(.+?)》/.exec(text)?.[1] ?? lines[0]!.replace(/^剧名[：:]/, '').slice(0, 20)
  /** With what the script says about them before its first episode. */
  const names = new Map<string, string>()
  const places = new Map<string, string>()
  // Without headings this is -1, so no line counts as introduction and every name starts without a
  // description.
  const opening = lines.findIndex((line) => heading.test(line))
  for (const [index, line] of lines.entries()) {
    const [, speaker = '', words = ''] = spoken.exec(line) ?? []
    // The first mention decides. `小满：27岁，插画师` before the first episode is kept as her description,
    // while a name first met later gets an empty one.
    if (speaker && !labels.test(speaker) && !heading.test(line) && !names.has(speaker))
      names.set(speaker, index < opening ? words : '')
    const [, place, side] = placeLine.exec(line) ?? []
    if (place) places.set(place, side === '外' ? '外景' : '内景')
  }
  // These fallbacks ensure that there are people to return and that a first place exists for
  // `place` below.
  if (!names.size) for (const [name] of world.people.slice(0, 2)) names.set(name, '')
  if (!places.size) for (const [name, type] of world.places.slice(0, 3)) places.set(name, type)

  const episodes: { episode: number; title: string; hook: string; content: string }[] = []
  const shots: Record<string, unknown>[] = []
  let place = [...places.keys()][0]!
  for (const line of lines) {
    const [isHeading, , episodeTitle = ''] = heading.exec(line) ?? []
    if (isHeading) {
      episodes.push({ episode: episodes.length + 1, title: episodeTitle, hook: '', content: '' })
      continue
    }
    const episode = episodes.at(-1)
    // What stands before the first episode introduces the story, unless there are no episodes.
    if (!episode && opening >= 0) continue
    if (episode) episode.content += `${episode.content && '\n'}${line}`
    const [, newPlace] = placeLine.exec(line) ?? []
    if (newPlace) place = newPlace
    const [, speaker = '', words = ''] = spoken.exec(line) ?? []
    // Place lines and labelled lines make no shot. After 120 shots, further speech is not attached
    // either, though the episode's content still grows.
    if (newPlace || labels.test(speaker) || shots.length >= 120) continue
    const last = shots.at(-1)
    // Speech joins the shot before it if that is silent and in the same episode. A reply therefore
    // opens a shot of its own, with a stock description.
    if (speaker && last && !last.dialogue && last.episode === (episode?.episode ?? 1)) {
      last.dialogue = words
      last.characters = [...new Set([...(last.characters as string[]), speaker])]
      continue
    }
    const number = shots.length
    shots.push({
      scene: String(number + 1),
      episode: episode?.episode ?? 1,
      description: speaker ? `${speaker}看着对方，开口说话` : line,
      dialogue: words,
      characters: [...names.keys()].filter((name) => line.includes(name)),
      camera: sizes[number % sizes.length],
      duration: lengths[number % lengths.length],
      location: place,
      emotion: emotions[number % emotions.length],
    })
  }
  for (const episode of episodes) episode.hook = episode.content.split('\n').at(-1)!
  // Matches the episode number 1 that shots get when there is no heading.
  if (!episodes.length) episodes.push({ episode: 1, title, hook: '', content: lines.join('\n') })
  return {
    title,
    summary: /(?:梗概|简介)[：:]\s*(.+)/.exec(text)?.[1] ?? lines.slice(0, 3).join(' ').slice(0, 120),
    characters: [...names].slice(0, 8).map(([name, told], index) => {
      // A person known to the world keeps their own entry; others borrow one by position, starting
      // over when the list runs out.
      const [, gender, age, description, prompt] =
        world.people.find(([known]) => known === name) ?? world.people[index % world.people.length]!
      const [, side] = /([男女])/.exec(told) ?? []
      const [, years] = /(\d+)\s*岁/.exec(told) ?? []
      // What the script tells goes before the stock entry, field by field: `女，27岁` sets gender and
      // age, and serves whole as description and prompt. The first two people are the leads.
      return {
        name,
        role: index > 1 ? '配角' : `${side ?? gender[0]}主角`,
        gender: side ? `${side}性` : gender,
        age: Number(years ?? age),
        description: told || description,
        prompt: told || prompt,
      }
    }),
    locations: [...places].map(([name, type], index) => {
      const [, , description] =
        world.places.find(([known]) => known === name) ?? world.places[index % world.places.length]!
      return { name, type, description }
    }),
    props: world.props.map(([name, description]) => ({ name, description, usage_episodes: [1] })),
    episodes,
    shots,
  }
}
export type DramaScript = ReturnType<typeof takeApart>

export const readScript = (text: string, genre: string) => takeApart(text, worldOf(genre + text))

export function planDrama(order: DramaOrder, version: number) {
  const world = worldOf(order.genre + order.idea)
  return takeApart(writeScript(order, world, version), world)
}
