/** Scripts to start from. */
export const samples = [
  {
    name: '口播开场',
    text: [
      '大家好，欢迎来到我的频道！',
      '今天想和大家聊一聊，怎样用手机拍出一条好视频。',
      '看到最后，我会送你一份可以直接照着做的清单。',
    ].join('\n'),
  },
  {
    name: '产品介绍',
    text: [
      '这款产品，专门解决出门在外喝不上热水的烦恼。',
      '第一，三分钟就能烧开，不用再等。',
      '第二，杯身只有一部手机那么重，放进包里刚刚好。',
      '第三，水烧干会自动断电，老人孩子用着也放心。',
    ].join('\n'),
  },
  {
    name: '直播话术',
    text: [
      '欢迎刚刚进来的朋友，先点个关注，不迷路！',
      '今天直播间准备了三份福利。',
      '第一份，下单就送同款小样。',
      '第二份，两件一起带，再减二十元。',
      '第三份，整点抽三位朋友免单，记得留在直播间。',
    ].join('\n'),
  },
] as const

export interface ScriptSection {
  title: string
  text: string
}

/** A line such as "# 价格" begins a section and is not shown itself. There is always one section. */
export function splitScript(script: string): ScriptSection[] {
  const sections = [{ title: '', lines: [] as string[] }]
  for (const line of script.split('\n')) {
    const heading = /^\s*#{1,6}[ \t]+(.+)$/s.exec(line)
    if (heading) sections.push({ title: heading[1]!.trim(), lines: [] })
    else sections.at(-1)!.lines.push(line)
  }
  const filled = sections
    .map(({ title, lines }) => ({ title, text: lines.join('\n') }))
    .filter(({ title, text }) => title || text.trim())
  return filled.length ? filled : [{ title: '', text: '' }]
}

export const countCharacters = (script: string) => script.replace(/\s/g, '').length
/** Seconds that it takes to read aloud. */
export const speakingTime = (script: string) => Math.round(countCharacters(script) / 4.2)

const two = (value: number) => String(value).padStart(2, '0')
/** Minutes and seconds, such as 125:00. */
export const clock = (seconds: number) => `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`

export interface PrompterDraft {
  name: string
  text: string
  /** Milliseconds. */
  time: number
}

/** Only a typed name may be one that another text has. */
export function nameDraft(typed: string, text: string, drafts: readonly PrompterDraft[]): string {
  if (typed.trim()) return typed.trim()
  const beginning = text
    .replace(/\s/g, '')
    .slice(0, 12)
    .replace(/[\ud800-\udbff]$/, '')
  const isTaken = (name: string) => drafts.some((draft) => draft.name === name && draft.text !== text)
  let name = beginning || '未命名稿件'
  for (let number = 2; isTaken(name); number++) name = `${beginning} ${number}`
  return name
}
