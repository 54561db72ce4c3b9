/*
 * Runs the assistant: chat, speech, stored conversations and a few smaller helpers. The two
 * streaming methods are async generators that charge the account first and then yield events for
 * the caller to send. Chatting stores nothing by itself; a separate call of saveConversation
 * appends question and answer to the account's list. The methods for history read and change that
 * same list and rely on each question standing directly before its answer.
 */
import { type ChatBody, homeConfig, replyTo, studioFor } from './assistantReplies'
import { keepUpload } from './files'
import { speak } from './humans/speech'
import { charge } from './points/ledger'
import { sample } from './samples'
import { asNumber, asText, dateText, refuse, type ServiceMethods, type SignedInCall } from './service'
import { type Account, newId, pause } from './state'
import { polishStory } from './studio/storyTools'

const chatCost = 1
const speechCost = 1
const chat = { project_code: 'ai_chat', model_code: 'ai_chat' }
const speech = { project_code: 'ai_chat', model_code: 'cosyvoice_tts' }

interface Message {
  id: number
  session_id: string
  role: 'user' | 'assistant'
  content: string
  media: unknown
  points_cost: number
  action?: unknown
  action_data?: unknown
  follow_ups?: unknown
  created_at: string
}
/** What has been stored of each account's conversations, in the order of time. */
const stored = new WeakMap<Account, Message[]>()
/**
 * Hands out the stored array itself, so a push or splice on the result changes what is kept. The
 * first call for an account stores an empty one.
 */
function messagesOf(account: Account): Message[] {
  const messages = stored.get(account) ?? []
  stored.set(account, messages)
  return messages
}

/**
 * Empty text and broken JSON both give an empty list instead of an error, so callers need no check
 * of their own.
 */
const parsed = (text: unknown): unknown => {
  try {
    return JSON.parse(asText(text) || '[]')
  } catch {
    return []
  }
}
/**
 * Valid JSON that is not an array, such as {}, also ends as an empty list.
 */
const listOf = (text: unknown) => (Array.isArray(parsed(text)) ? (parsed(text) as never[]) : [])

/**
 * Turns the fields as sent into what replyTo and studioFor expect. Empty parts of the image list
 * drop out, so "a,,b" counts as two images, and a switch is on only at the value 1.
 */
const readBody = ({ message, images, history, enable_search, creative }: SignedInCall['body']): ChatBody => ({
  message: asText(message),
  images: asText(images).split(',').filter(Boolean),
  history: listOf(history),
  searches: asNumber(enable_search) === 1,
  isCreative: asNumber(creative) === 1,
})

const voice = { pitch: 215, speed: 1.2, volume: 60 }

/**
 * Charges before the first event, so nothing is answered if the charge throws. An ordinary answer
 * runs as text pieces, then an optional studio card and truncation mark, then points and done;
 * done comes last on every path that ends normally.
 */
async function* chatEvents({ account, client, body, site }: SignedInCall) {
  const question = readBody(body)
  const { message } = question
  charge(account, chatCost, chat)
  if (message.includes('想很久')) await pause(client, 7500)
  if (message.includes('不方便回答')) {
    yield { type: 'text', content: '这个话题我不太方便聊，我们换一个吧～', moderated: 1 }
    yield { type: 'done' }
    return
  }
  // The whole message must equal the prompt. A prompt without a reply of its own does not count
  // here and is answered by replyTo below. The audio address works once getHomeConfig has stored
  // the sound under that path.
  const ready = homeConfig.prompts.find(({ text, reply }) => text === message && reply)
  if (ready) {
    yield { type: 'text', content: ready.reply, preset: 1, audio: `${site}${ready.audio}` }
    yield { type: 'points', cost: chatCost }
    yield { type: 'done' }
    return
  }
  // The u flag keeps an emoji's surrogate pair together and the s flag lets line breaks through.
  // An answer of 14 characters comes as 6, 6 and 2. The match cannot be null, because replyTo
  // never returns empty text.
  for (const piece of replyTo(question).match(/.{1,6}/gsu)!) {
    await pause(client, 60)
    yield { type: 'text', content: piece }
  }
  const studio = studioFor(question)
  if (studio) yield { type: 'generate', action_data: studio }
  if (message.includes('写不完')) yield { type: 'truncated' }
  yield { type: 'points', cost: chatCost }
  yield { type: 'done' }
}

/** So many bytes of sound in one event. */
const pieceSize = 8000

async function* speechEvents({ account, client, body, site }: SignedInCall) {
  const text = asText(body.text)
  charge(account, speechCost, speech)
  // Each sentence keeps its closing marks and line breaks: "你好！走吧" gives "你好！" and "走吧". Text that
  // is empty or made of marks alone matches nothing and is spoken as one piece.
  const sentences = text.match(/[^。！？!?\n]+[。！？!?\n]*/g) ?? [text]
  const total = sentences.length
  const isRaw = asNumber(body.pcm) === 1
  yield { type: 'tts_start', mode: isRaw ? 'pcm' : 'mp3', sample_rate: 8000, total }

  // True from the start when raw sound was not asked for: each sentence then goes out as a file
  // and no switch is announced.
  let hasSwitched = !isRaw
  for (const [index, sentence] of sentences.entries()) {
    await pause(client, 150)
    if (sentence.includes('读不出')) {
      // One failed sentence does not end the stream. Its index tells the receiver which one is
      // missing, and total still counts it.
      yield { type: 'tts_error', index, message: '这一句暂时无法朗读' }
      continue
    }
    const wave = await speak(sentence, voice)
    // The switch can come at the second sentence at the earliest. The sentence just spoken is
    // already sent as a file, and so are all later ones.
    if (!hasSwitched && index > 0 && text.includes('换一种声音')) {
      hasSwitched = true
      yield { type: 'tts_switch', message: '改用音频文件' }
    }
    if (hasSwitched) {
      const path = `/uploads/speech/${newId()}.wav`
      keepUpload(path, wave)
      yield { type: 'tts_audio', index, url: `${site}${path}` }
      continue
    }
    // Leaves out the first 44 bytes and sends the rest in order. A wave of 20044 bytes goes out as
    // pieces of 8000, 8000 and 4000.
    for (let start = 44; start < wave.length; start += pieceSize) {
      const data = wave.subarray(start, start + pieceSize)
      yield { type: 'tts_pcm', data: data.toString('base64'), bytes: data.length }
    }
  }
  yield { type: 'points', cost: speechCost }
  // Names the mode in use at the end, which differs from that in tts_start after a switch.
  yield { type: 'tts_done', mode: hasSwitched ? 'mp3' : 'pcm', total }
}

/** A file in which nearly all is the same holds no voice. */
async function isSilent(file: File) {
  const bytes = new Uint8Array(await file.arrayBuffer())
  const counts = new Map<number, number>()
  for (const byte of bytes) counts.set(byte, (counts.get(byte) ?? 0) + 1)
  // One single byte value must fill more than nine tenths of the file: in 1000 bytes, 901 equal
  // ones count as silence and 900 do not.
  return Math.max(0, ...counts.values()) > bytes.length * 0.9
}

export const assistantMethods: ServiceMethods = {
  'AIAssistant.ChatStream': chatEvents,
  'AIAssistant.SpeakStream': speechEvents,
  'AIAssistant.chat': ({ account, body }) => {
    const question = readBody(body)
    charge(account, chatCost, chat)
    const studio = studioFor(question)
    // Without a fitting studio this is undefined, and spreading it below adds no fields to the
    // answer.
    const card = studio && { action: 'redirect_prefill', data: studio }
    return { reply: replyTo(question), ...card }
  },
  'AIAssistant.getChatCost': ({ account }) => ({
    chat_cost: chatCost,
    tts_cost: speechCost,
    chat_free: 0,
    tts_free: 0,
    balance: String(account.points),
  }),
  'AIAssistant.getHomeConfig': async () => {
    // Stores the sound before the addresses are handed out, so that they can be played at once.
    // Each call writes to the same path again, which replaces the earlier sound.
    for (const { audio, reply } of homeConfig.prompts)
      if (audio && reply) keepUpload(audio, await speak(reply, voice))
    return homeConfig
  },

  'AIAssistant.saveConversation': ({ account, body, now }) => {
    const session_id = asText(body.session_id)
    const features = parsed(body.features_json) as { points_cost?: number }
    const common = { session_id, created_at: dateText(now) }
    const question: Message = {
      ...common,
      id: newId(),
      role: 'user',
      content: asText(body.user_msg),
      media: listOf(body.media_json),
      points_cost: 0,
    }
    const reply: Message = {
      ...common,
      id: newId(),
      role: 'assistant',
      content: asText(body.ai_reply),
      media: [],
      points_cost: asNumber(features.points_cost),
      action: body.action,
      action_data: body.action_data,
      follow_ups: body.follow_ups,
    }
    // Both halves go in with one push, question first. deleteMessage finds the partner of a
    // message by this order.
    messagesOf(account).push(question, reply)
    return { session_id, ids: { user: question.id, assistant: reply.id } }
  },
  'AIAssistant.loadHistory': ({ account }) => ({ history: messagesOf(account).slice(-60) }),
  'AIAssistant.listConversations': ({ account }) => {
    // Groups the messages by session while keeping their order. The first of a group therefore
    // gives the title, and the last gives the date and the id by which conversations are sorted.
    const conversations = new Map<string, Message[]>()
    for (const message of messagesOf(account))
      conversations.set(message.session_id, [...(conversations.get(message.session_id) ?? []), message])
    return {
      conversations: [...conversations]
        .map(([session_id, messages]) => ({
          session_id,
          title: messages[0]!.content.slice(0, 40),
          message_count: messages.length,
          updated_at: messages.at(-1)!.created_at,
          last: messages.at(-1)!.id,
        }))
        .sort((one, other) => other.last - one.last),
    }
  },
  'AIAssistant.getConversationMessages': ({ account, body }) => ({
    messages: messagesOf(account).filter(({ session_id }) => session_id === asText(body.session_id)),
  }),
  'AIAssistant.deleteConversation': ({ account, body }) => {
    // Puts a new array in place of the old one, so an array taken from messagesOf earlier is no
    // longer the stored one.
    stored.set(
      account,
      messagesOf(account).filter(({ session_id }) => session_id !== asText(body.session_id)),
    )
    return { deleted: true }
  },
  /** One half takes the other with it. */
  'AIAssistant.deleteMessage': ({ account, body }) => {
    const messages = messagesOf(account)
    const place = messages.findIndex(({ id }) => id === asNumber(body.id))
    if (place < 0) return refuse(404, '消息不存在')
    // Starts at the question whichever half was named: for an answer at place 5 it is 4, and
    // places 4 and 5 are removed.
    const first = messages[place]!.role === 'assistant' ? place - 1 : place
    return { ids: messages.splice(first, 2).map(({ id }) => id) }
  },

  'SpeechToText.transcribe': async ({ body }) => {
    const file = body.audio_file
    if (!(file instanceof File)) return refuse(400, '缺少录音文件')
    return (await isSilent(file))
      ? refuse(400, '未识别到语音内容，请重新录音')
      : { text: '帮我画一只海边的猫' }
  },
  'ShareCard.card': ({ body }) =>
    asText(body.answer) ? { url: sample('neon.webp') } : refuse(400, '缺少回复内容'),
  'Asset.extractVideoFrames': () => ({ frames: [{ url: sample('sea.webp') }] }),

  /** Writes a prompt better. It stands on the last line, behind the instruction; that of a story follows a style. */
  'Tenant.DeepseekChat': (call) => {
    const message = asText(call.body.message)
    // The style ends at the first "风格优化以下提示词：", and the story after it may span several lines.
    // Without a match both are undefined, and the last line of the message is extended instead.
    const [, style, story] = /^请用(.+?)风格优化以下提示词：(.*)$/s.exec(message) ?? []
    return style && story
      ? polishStory(call, style, story)
      : { reply: `${message.split('\n').at(-1)}，柔和的侧光，浅景深，电影质感，高清细节` }
  },
}
