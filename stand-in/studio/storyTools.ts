/*
 * Writes, extends and draws material for stories, with answers put together from fixed texts and
 * samples. The service methods look at their own input first and then await work, which refuses,
 * waits and charges in that order. Because work throws its refusals, no answer is built for an
 * order that it turned down.
 */
import { isMarked } from '../content'
import { charge } from '../points/ledger'
import { sampleClip, samplePicture } from '../samples'
import { asNumber, asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { pause } from '../state'
import { foreign, messageIn } from './links'
import { settingsOf } from './stories'

/** Takes a while and the points that a setting of the tenant names. */
async function work(call: SignedInCall, setting: string, model_display_name: string) {
  // The body is searched as one JSON text, so a marked word counts in whichever field it stands.
  // Nothing has been charged at this point.
  if (isMarked(JSON.stringify(call.body))) throw refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  await pause(call.client, 2000)
  charge(call.account, asNumber(settingsOf(call)[setting]), {
    project_code: 'story_tool',
    model_display_name,
  })
}

/**
 * Each ending is glued straight to the story, so it brings its own full stop or line break.
 */
const endings: Record<string, string> = {
  脚本: '\n镜头一：远景，交代环境。\n镜头二：中景，人物登场。\n镜头三：特写，停在眼神上。',
  专业: '。35mm 镜头，柔和的侧光，缓慢推进，浅景深。',
  创意: '。风忽然停了，所有的影子都抬起头来。',
  简洁: '。画面干净，节奏明快。',
}

/**
 * A style without an ending gives the story back as it came, though the work has been charged by
 * then.
 */
export async function polishStory(call: SignedInCall, style: string, story: string) {
  await work(call, 'refine_point', 'AI提示词优化')
  return { prompt: story + (endings[style] ?? '') }
}

/** What a story is written, copied and drawn with. */
export const storyToolMethods: ServiceMethods = {
  /** The payload is the text itself. */
  'Generate/genText': async (call) => {
    const scene = asText(call.body.content)
    if (!scene) return refuse(400, '请输入提示词')
    await work(call, 'ai_storyboard_point', 'AI分镜脚本')
    return `分镜一（远景）：${scene}\n分镜二（中景）：镜头缓缓推近，人物回头。\n分镜三（特写）：光落在脸上，画面渐暗。`
  },
  'Generate/genImage': async (call) => {
    const prompt = asText(call.body.prompt)
    if (!prompt) return refuse(400, '请输入提示词')
    await work(call, 'ai_storyboard_image_point', 'AI分镜图')
    return { image_url: samplePicture(prompt) }
  },

  /** Some links lead to no video; these cost nothing. */
  'Generate.ParseShortVideo': async (call) => {
    const link = messageIn(call.body)
    if (/已删除|图集|直播/.test(link)) return { prompt: [] }
    await work(call, 'parse_short_video_point', '短视频解析')
    const { result_url, cover_url } = sampleClip(link)
    return {
      prompt: [
        { title: '视频标题', prompt: '三招拍好海边日落' },
        { title: '视频封面', prompt: foreign(call.site, cover_url) },
        { title: '下载链接', prompt: foreign(call.site, result_url) },
      ],
    }
  },
  'Generate.GenerateVideoPrompt': async (call) => {
    // Needs http or https and at least one character after the slashes, with no space anywhere.
    if (!/^https?:\/\/\S+$/.test(asText(call.body.video_url))) return refuse(400, '视频地址无效')
    await work(call, 'generate_video_prompt_point', '爆款复刻提示词')
    const seconds = asNumber(call.body.target_duration)
    // A target of 15 opens the prompt with 全片15秒。 while 0 leaves that sentence out.
    const length = seconds ? `全片${seconds}秒。` : ''
    return {
      prompt: `${length}傍晚的海边，太阳落在画面三分之一处。\n一艘小船从左侧驶入，镜头跟随平移。\n最后定格在海面的金光上。`,
    }
  },
}
