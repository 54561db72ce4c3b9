import { charge } from './points/ledger'
import { sample } from './samples'
import { asText, type ServiceMethods, type SignedInCall } from './service'
import { pause } from './state'

const chatCost = 1
const speechCost = 1
const chat = { project_code: 'ai_chat', model_code: 'ai_chat' }
const speech = { project_code: 'ai_chat', model_code: 'cosyvoice_tts' }

function replyTo(message: string) {
  if (/图|画|海报/.test(message)) {
    return '好的，先把画面说清楚，再交给 AI 生图：\n\n1. **主体**：谁或什么\n2. **场景**：在哪里、什么时间\n3. **光线**：晨光、棚拍光还是霓虹\n\n我已经帮你写好一段提示词，点下面的卡片就能开始。'
  }
  return `关于「${message.slice(0, 30)}」，可以从一个小场景开始：先写一句话，再配一张图，最后让画面动起来。想先做哪一步？`
}

async function* chatEvents({ account, client, body }: SignedInCall) {
  const message = asText(body.message)
  charge(account, chatCost, chat)
  for (const piece of replyTo(message).match(/.{1,6}/gsu)!) {
    await pause(client, 60)
    yield { type: 'text', content: piece }
  }
  if (/图|画|海报/.test(message)) {
    const studio = { module_code: 'banana', module_title: 'AI 生图', route: '/pages/image/banana' }
    yield { type: 'generate', action_data: { ...studio, prompt: message } }
  }
  yield { type: 'points', cost: chatCost }
  yield { type: 'done' }
}

async function* speechEvents({ account, client }: SignedInCall) {
  charge(account, speechCost, speech)
  yield { type: 'tts_start', mode: 'mp3', total: 1 }
  await pause(client, 300)
  yield { type: 'tts_audio', index: 0, url: sample('song-morning.mp3') }
  yield { type: 'points', cost: speechCost }
  yield { type: 'tts_done', mode: 'mp3', total: 1 }
}

export const assistantMethods: ServiceMethods = {
  'AIAssistant.ChatStream': chatEvents,
  'AIAssistant.SpeakStream': speechEvents,
  'AIAssistant.chat': ({ account, body }) => {
    charge(account, chatCost, chat)
    return { reply: replyTo(asText(body.message)) }
  },
  /** Writes a prompt better; it stands on the last line, behind the instruction. */
  'Tenant.DeepseekChat': ({ body }) => ({
    reply: `${asText(body.message).split('\n').at(-1)}，柔和的侧光，浅景深，电影质感，高清细节`,
  }),
}
