/*
 * Describes, as plain data, the edits that can be ordered for a video and the options that each
 * takes. `edits` refers to `editOptions` by name, so options such as the subtitle style are
 * described once and shared between edits. A page starts from `usualOptions`, lets the user change
 * values, and `optionsText` then picks those of the chosen edit and writes them as JSON. The names
 * and values therefore go to the service as they stand here, while titles, labels and notes are
 * for display.
 */
import type { Choice } from '@/ui/form/choices'

interface Option {
  title: string
  /**
   * The value that holds until the user sets another. Its type matters as well: the speed '1.5' is
   * a text and the volume 0.5 a number, and JSON keeps them apart.
   */
  usual: string | number
  /** None: the user writes the value. */
  choices?: readonly Choice<string | number>[]
}

/**
 * Shares of 1, with the percentage just in the label. The usual opacity below has to be one of
 * these numbers, or no choice would match it at the start.
 */
const opacities = [
  { value: 0.3, label: '30%' },
  { value: 0.5, label: '50%' },
  { value: 0.8, label: '80%' },
]

/** What can be set for an edit. The service gets the values as they stand here, numbers and texts. */
export const editOptions = {
  subtitle_style: {
    title: '字幕样式',
    usual: 'default',
    choices: [
      { value: 'default', label: '默认', note: '白色描边' },
      { value: 'bold', label: '粗体', note: '醒目大字' },
      { value: 'minimal', label: '简约', note: '半透明底' },
      { value: 'neon', label: '霓虹', note: '发光特效' },
    ],
  },
  subtitle_font: {
    title: '字体选择',
    usual: 'SY_Black',
    choices: [
      { value: 'SY_Black', label: '思源黑体' },
      { value: 'ALi_PuHui', label: '普惠体' },
      { value: 'PM_ZhengDao', label: '标题体' },
      { value: '1187221', label: '高端黑' },
    ],
  },
  resolution: {
    title: '增强分辨率',
    usual: '1080p',
    choices: [
      { value: '720p', label: '720P 标清' },
      { value: '1080p', label: '1080P 高清' },
    ],
  },
  bgm_type: {
    title: '音乐类型',
    usual: 'upbeat',
    choices: [
      { value: 'upbeat', label: '轻快活泼' },
      { value: 'calm', label: '舒缓平静' },
      { value: 'epic', label: '史诗震撼' },
      { value: 'happy', label: '欢快愉悦' },
    ],
  },
  video_volume: {
    title: '原声音量',
    usual: 0.5,
    choices: [
      { value: 0.3, label: '低 30%' },
      { value: 0.5, label: '中 50%' },
      { value: 0.8, label: '高 80%' },
    ],
  },
  speed: {
    title: '播放速度',
    usual: '1.5',
    choices: [
      { value: '0.5', label: '0.5x', note: '慢放' },
      { value: '0.75', label: '0.75x', note: '稍慢' },
      { value: '1.5', label: '1.5x', note: '快放' },
      { value: '2.0', label: '2.0x', note: '极速' },
    ],
  },
  flip_direction: {
    title: '翻转方向',
    usual: 'horizontal',
    choices: [
      { value: 'horizontal', label: '水平镜像' },
      { value: 'vertical', label: '垂直翻转' },
    ],
  },
  watermark_url: { title: '水印图片', usual: '' },
  watermark_position: {
    title: '位置',
    usual: 'bottom_right',
    choices: [
      { value: 'top_left', label: '左上' },
      { value: 'top_right', label: '右上' },
      { value: 'center', label: '居中' },
      { value: 'bottom_left', label: '左下' },
      { value: 'bottom_right', label: '右下' },
    ],
  },
  watermark_size: {
    title: '尺寸',
    usual: 'medium',
    choices: [
      { value: 'small', label: '小 8%' },
      { value: 'medium', label: '中 15%' },
      { value: 'large', label: '大 25%' },
    ],
  },
  watermark_opacity: { title: '透明度', usual: 0.5, choices: opacities },
} satisfies Record<string, Option>

/**
 * `satisfies` checks the table without widening its keys, so this is a union of the exact names.
 * With a plain `Record<string, Option>` annotation it would accept any string.
 */
export type OptionName = keyof typeof editOptions
/**
 * Holds a value for every option, not just for those of one edit. Settings thus survive a change
 * of edit, and the ones it does not list are left out when the text is made.
 */
export type OptionValues = Record<OptionName, string | number>

interface Edit {
  label: string
  note: string
  badge?: string
  /**
   * Names outside `editOptions` do not compile. Their order is also the order of the keys in the
   * JSON text.
   */
  options: OptionName[]
}

/** What the service can do to a video, by the name under which it is ordered. */
export const edits = {
  ai_subtitle: {
    label: 'AI智能字幕',
    note: '语音识别+字幕',
    badge: 'AI',
    options: ['subtitle_style', 'subtitle_font'],
  },
  ai_enhance: { label: 'AI画质增强', note: '超分·去噪修复', badge: 'AI', options: ['resolution'] },
  ai_bgm: {
    label: 'AI背景音乐',
    note: '智能音频混合',
    badge: 'AI',
    options: ['bgm_type', 'video_volume'],
  },
  ai_smart_edit: {
    label: 'AI智能剪辑',
    note: '字幕+增强+音乐',
    badge: 'HOT',
    options: ['subtitle_style', 'subtitle_font', 'resolution', 'bgm_type', 'video_volume'],
  },
  ai_speed: { label: '视频变速', note: '快放·慢放', options: ['speed'] },
  ai_flip: { label: '画面翻转', note: '镜像·旋转', options: ['flip_direction'] },
  ai_watermark: {
    label: '添加水印',
    note: 'LOGO·文字',
    options: ['watermark_url', 'watermark_position', 'watermark_size', 'watermark_opacity'],
  },
} satisfies Record<string, Edit>

/**
 * Derived from the table, so a new entry there is an edit that `optionsText` accepts at once.
 */
export type EditName = keyof typeof edits
/**
 * The cast is needed because `Object.keys` is typed as plain strings. The names keep the order in
 * which the table lists them.
 */
export const editNames = Object.keys(edits) as EditName[]

/**
 * Keeps just the usual value of each option; with these, `ai_enhance` is sent as
 * `{"resolution":"1080p"}`. The object is shared by whoever imports it, so a form that changes
 * values needs its own copy.
 */
export const usualOptions = Object.fromEntries(
  Object.entries(editOptions).map(([name, { usual }]) => [name, usual]),
) as OptionValues

/** The options of this edit as the service reads them. */
export const optionsText = (edit: EditName, values: OptionValues) =>
  JSON.stringify(Object.fromEntries(edits[edit].options.map((name) => [name, values[name]])))
