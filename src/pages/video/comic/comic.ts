/*
 * Defines the studio for videos made from a story, in two modes: "comic" has pictures drawn scene
 * by scene, "mix" reads the text aloud over a chosen clip. The form holds the choices for both;
 * given fills it from an earlier order or a similar source, and job turns it into price, checks
 * and request. The price of a story needs the tenant's configuration, which quote asks for and job
 * receives as its last argument. A narration is priced from its text alone.
 */
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { readSubtitles, type SubtitleStyle, usualSubtitles } from '@/studio/subtitles/subtitles'
import type { VoiceItem } from '@/studio/voices/voices'
import { siteConfig } from '@/utils/site'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'
import { parseJson } from '@/works/records'

/**
 * The styles call this through a function each, so an address is built when a picture is asked for
 * and not while the module loads.
 */
const picture = (file: string) => siteConfig.fullUrl(`/static/uni/comic-styles/${file}.png`)
/** How the pictures of a story are drawn. */
export const styles = [
  { value: '通用', note: 'AI智能匹配', picture: () => picture('general') },
  { value: '都市言情', note: '霸道总裁甜宠', picture: () => picture('urban_romance') },
  { value: '逆袭打脸', note: '赘婿逆袭爽文', picture: () => picture('counterattack') },
  { value: '重生复仇', note: '重生虐渣打脸', picture: () => picture('rebirth_revenge') },
  { value: '悬疑惊悚', note: '暗黑推理悬疑', picture: () => picture('suspense') },
  { value: '仙侠古风', note: '修仙古装虐恋', picture: () => picture('xianxia') },
  { value: '校园爱情', note: '青春校园恋爱', picture: () => picture('campus_romance') },
  { value: '漫画手绘', note: '日系漫画风格', picture: () => picture('manga_handdrawn') },
  { value: 'Q版漫画', note: '萌系可爱风格', picture: () => picture('chibi_manga') },
  { value: '清新动漫', note: '治愈动漫风格', picture: () => picture('fresh_anime') },
]

export const ratios = [
  { value: '9:16', label: '9:16 竖屏' },
  { value: '16:9', label: '16:9 横屏' },
  { value: '1:1', label: '1:1 方形' },
]

/** Each scene lasts two seconds. */
export const sceneCounts = [20, 30, 40, 55]
/** Characters that can be spoken in so many scenes. */
export const budgetOf = (scenes: number) => Math.floor(2 * scenes * 3.6)
export function lengthOf(scenes: number): string {
  const seconds = 2 * scenes
  // Sixty seconds already count as a minute: 30 scenes read "1分0秒", 20 read "40秒".
  return seconds < 60 ? `${seconds}秒` : `${Math.floor(seconds / 60)}分${seconds % 60}秒`
}

/**
 * The last two alternatives are the variation selector and the joiner. Without them a family emoji
 * would leave invisible characters between its removed parts. The u flag is needed for the ranges
 * above FFFF.
 */
const marks =
  /[\u{1F300}-\u{1F64F}\u{1F680}-\u{1F8FF}\u{1F900}-\u{1FAFF}\u2300-\u23FF\u2600-\u27BF\u2B50\u2B55\u2139\u3030\u303D\u3297\u3299\u00A9\u00AE\u2122]|\uFE0F|\u200D/gu
/** Nobody can read them aloud. */
export const withoutEmoji = (text: string) => text.replace(marks, '')

/**
 * ComicForm is derived from these values, hence the casts: without them voice could only ever be
 * null and mode any string. The starting style, scene count and ratio are entries of the lists
 * above.
 */
const form = {
  mode: 'comic' as 'comic' | 'mix',
  prompt: '',
  style: '通用',
  scene_count: 30,
  voice: null as VoiceItem | null,
  ratio: '9:16',
  /** "none", nothing at all, or the id of a tune. */
  bgm: 'none',
  bgm_volume: 30,
  subtitle: { ...usualSubtitles, enabled: true } as SubtitleStyle,
  /** The clip that a narration is shown with. */
  material: '',
}
export type ComicForm = typeof form

/** Points for a scene: the tenant's, or one. */
function scenePrice(config: unknown): number {
  const project = rowsOf(config).find(({ project_code }) => project_code === 'comic')
  const steps = rowsOf(project?.options).filter(({ option_key }) => option_key === 'step')
  const image = steps.find(({ option_value }) => option_value === 'image')
  // Only a missing row falls back to one point. A row that says 0 makes the scenes free, so the
  // test is for the row and not for its price.
  return image ? asNumber(image.points_cost) : 1
}
/** A narration costs 10 points for each minute that it begins; a quarter of a second is a character. */
const narrationPrice = (text: string) => Math.max(1, 10 * Math.ceil((0.25 * text.length) / 60))

/**
 * Answers a message, or false when the text is long enough. Blanks at both ends do not count, so a
 * lone space reads as no text at all.
 */
const faultIn = (text: string, least: number) => {
  const { length } = text.trim()
  if (!length) return '请输入故事文案'
  return length < least && `故事文案至少需要${least}个字，当前仅${length}字`
}

export const comic = defineStudio({
  form,
  takes: {
    // Takes over only what the form can show: a ratio, style or scene count outside the lists
    // leaves the present choice alone. Numbers may come as text, so "20" becomes 20 before it is
    // compared. The clip is taken only together with the mode "mix", and subtitles arrive as JSON
    // text, the way job sends them.
    given(form, { prompt, mode, style, scene_count, ratio, material_ids, voice_id, ...sound }) {
      const { bgm, bgm_volume, subtitle } = sound
      if (prompt) form.prompt = prompt
      if (sceneCounts.includes(asNumber(scene_count))) form.scene_count = asNumber(scene_count)
      if (ratios.some(({ value }) => value === ratio)) form.ratio = asText(ratio)
      if (mode === 'mix') Object.assign(form, { mode, material: asText(material_ids) })
      if (styles.some(({ value }) => value === style)) form.style = asText(style)
      if (voice_id) form.voice = { voice_id: asText(voice_id) }
      if (bgm) Object.assign(form, { bgm: asText(bgm), bgm_volume: asNumber(bgm_volume, form.bgm_volume) })
      if (subtitle) form.subtitle = readSubtitles(parseJson(subtitle))
    },
  },
  // Until its answer is there, job has no configuration and a scene counts as one point, so 30
  // scenes show 30.
  quote: () => ({ method: 'Tenant.GetPointsConfig', body: { project_code: 'comic' } }),
  // The mode decides the price, the least length (40 characters or 50) and whether a clip is
  // required. A clip that was chosen before a change to "comic" stays in the form but is sent as
  // empty. The subtitle fields are picked one by one, so nothing else in the style reaches the
  // service.
  job({ mode, prompt, voice, subtitle, material, ...options }, _prices, config?: Fields) {
    const { style, scene_count, ratio, bgm, bgm_volume } = options
    const isMix = mode === 'mix'
    const { enabled, font, size, color, animation, flower, y } = subtitle
    const kind = isMix ? '视频混剪' : '漫画推文'
    const steps = isMix ? '素材匹配、配音合成' : '漫画绘图、视频制作、配音合成'
    return {
      price: isMix ? narrationPrice(prompt) : scenePrice(config) * scene_count,
      checks: [
        faultIn(prompt, isMix ? 40 : 50),
        !voice && '请选择配音音色',
        isMix && !material && '请选择视频素材',
        hasPoints,
      ],
      request: {
        method: 'AiComic.Create',
        body: {
          story_text: prompt,
          style,
          scene_count,
          voice_id: asText(voice?.voice_id),
          ratio,
          bgm,
          bgm_volume,
          subtitle: JSON.stringify({ enabled, font, size, color, animation, flower, y }),
          mode,
          material_ids: isMix ? material : '',
        },
      },
      loading: '任务创建中...',
      success: {
        text: `${kind}正在生成中，包含分镜解析、${steps}等多个步骤，预计需要几分钟。是否前往作品页查看进度？`,
        clears: ['prompt'],
      },
      works: { nav: 'works' },
      failed: '提交失败，请重试',
      report: {
        module_code: 'video_comic',
        module_title: '漫画推文',
        module_icon: '🎨',
        query_api: 'AiComic.Query',
        cost: 0,
      },
    }
  },
})
