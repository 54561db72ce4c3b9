import { type ChatAttachment, hasAnswer, type Round } from './round'

/** The body of "AIAssistant.ChatStream" and "AIAssistant.chat". Addresses are joined by commas. */
export interface ChatRequest {
  message: string
  images: string
  video_url: string
  frame_urls: string
  enable_search: 0 | 1
  creative: 0 | 1
  /** JSON text of `Turn`s. */
  history: string
  session_id: string
}

/** One half of an earlier round. */
interface Turn {
  role: 'user' | 'assistant'
  content: string
  media?: ChatAttachment[]
}

/** How a user asks for the rest of an answer that was cut short. */
export const goOnQuestion = '继续生成'

/** What a question sends, after the rounds before it. */
export function chatRequest(
  { question, media, searches, isCreative }: Round,
  earlier: Round[],
  { session_id, frames = [] }: { session_id: string; frames?: string[] },
): ChatRequest {
  return {
    message: question === goOnQuestion ? resumeInstruction(earlier) : question,
    images: urlsOf(media, 'image').join(','),
    video_url: urlsOf(media, 'video').join(','),
    frame_urls: frames.join(','),
    enable_search: searches ? 1 : 0,
    creative: isCreative ? 1 : 0,
    history: JSON.stringify(turnsOf(earlier)),
    session_id,
  }
}

export const urlsOf = (media: ChatAttachment[], kind: ChatAttachment['type']) =>
  media.filter(({ type }) => type === kind).map(({ url }) => url)

function resumeInstruction(earlier: Round[]): string {
  const last = earlier.filter(hasAnswer).at(-1)
  if (last?.outcome !== 'cut') return goOnQuestion
  const reply = last.reply.trimEnd()
  const end = reply.length > 120 ? `……${reply.slice(-120)}` : reply
  return `请继续接着我上一条回复写下去：上一条回复因长度限制被截断了，请从被截断处直接续写，不要重复任何已经写过的内容，保持原有的文风、语气和结构。\n\n上一条回复最后写到：\n${end}`
}

/** Questions without an answer are told all the same. */
function turnsOf(rounds: Round[]): Turn[] {
  const turns = rounds.flatMap((round): Turn[] => [
    ...(round.question || round.media.length ? [askedTurn(round)] : []),
    ...(hasAnswer(round) ? [{ role: 'assistant' as const, content: round.reply }] : []),
  ])
  return turns.slice(-60)
}

function askedTurn({ question, media }: Round): Turn {
  const sent = media.slice(0, 2)
  return { role: 'user', content: question || nameMedia(media), ...(sent.length && { media: sent }) }
}

function nameMedia(media: ChatAttachment[]) {
  const images = urlsOf(media, 'image').length
  const videos = urlsOf(media, 'video').length
  const parts = [images && `${images}张图片`, videos && `${videos}个视频`]
  return `（用户上传了${parts.filter(Boolean).join('、')}，未附带文字）`
}

const newsWords = [
  /天气|气温|下雨|降雨|台风|雾霾|空气质量|限行|路况|新闻|热点|股价|股票|股市|汇率|油价|金价|彩票|开奖|赛程|比分|排名|机票|航班|高铁|票房|上映/,
  /(今天|今日|现在|当前|目前|此刻).{0,4}(几号|几月|日期|星期|周几|礼拜|时间|几点|天气)/,
  /^(今天|今日|现在)是?(多少号|几号|星期几|周几)/,
  /农历|阴历|黄历|节气/,
  /(最新|最近|刚刚|实时).{0,6}(消息|动态|进展|情况|政策|发布|版本)/,
]

/** Whether only the web knows the answer. */
export const isSearchQuery = (text: string) =>
  text.length <= 60 && newsWords.some((words) => words.test(text))
