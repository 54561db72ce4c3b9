/*
 * Holds the subtitle settings, the choices offered for them and the CSS that previews them. Stored
 * or foreign data goes through `readSubtitles`, which fills gaps from `usualSubtitles` and yields
 * a complete `SubtitleStyle`. `subtitleLook` then turns that style, with a font entry picked by
 * the caller, into style properties, finding the effect by its `value`. The lists are plain
 * constants, so the usual values have to stay among their entries.
 */
import { asNumber, asRecord, asText } from '@/utils/values'

/** How the subtitles look that the service burns into a film. */
export interface SubtitleStyle {
  /**
   * Only a literal `true` survives `readSubtitles`; 1 or "true" reads as off.
   */
  enabled: boolean
  /** How a line comes in. */
  animation: string
  /** An effect of the service's. */
  flower: string
  /** "#RRGGBB". */
  color: string
  size: number
  font: string
  /** Of the picture's height, from the top. */
  y: number
}

/**
 * Stands in field by field, so a record with only a colour keeps it and takes the rest from here.
 */
export const usualSubtitles: SubtitleStyle = {
  enabled: false,
  animation: 'none',
  flower: 'none',
  color: '#FFFFFF',
  size: 56,
  font: 'siyuanheiti',
  y: 0.85,
}

/**
 * Checks no value against the lists: an unknown `flower` passes through, and `subtitleLook` then
 * adds no effect for it.
 */
export function readSubtitles(record: unknown): SubtitleStyle {
  const { enabled, animation, flower, color, size, font, y } = asRecord(record)
  const usual = usualSubtitles
  // `||` rather than `??` makes empty text and zero count as missing too: `{ size: 0, y: 0.5 }`
  // gives size 56 and y 0.5.
  return {
    enabled: enabled === true,
    animation: asText(animation) || usual.animation,
    flower: asText(flower) || usual.flower,
    color: asText(color) || usual.color,
    size: asNumber(size) || usual.size,
    font: asText(font) || usual.font,
    y: asNumber(y) || usual.y,
  }
}

export const subtitleAnimations = [
  { value: 'none', name: '无动画', sample: '字幕效果' },
  { value: 'fade_in', name: '淡入', sample: '淡入效果' },
  { value: 'slide_up', name: '上滑', sample: '向上滑入' },
  { value: 'zoom_in', name: '放大', sample: '放大进入' },
  { value: 'bounce', name: '弹跳', sample: '弹跳出现' },
  { value: 'typewriter', name: '打字机', sample: '逐字出现' },
]

/**
 * Has to resolve to a CSS length, since the `calc()` terms multiply it by bare numbers.
 */
const px = 'var(--rpx)'
/** A stroke would cover small letters, since it is drawn over them. */
const outline = ['-2 0', '2 0', '0 -2', '0 2', '-1.4 -1.4', '1.4 -1.4', '-1.4 1.4', '1.4 1.4'].map(
  (corner) => {
    // The diagonal corners use 1.4 because √(1.4² + 1.4²) is about 1.98, which keeps the outline
    // nearly as thick there as the 2 on the axes.
    const [x, y] = corner.split(' ')
    // With no blur, the eight copies merge into a solid edge. "-2 0" becomes `calc(-2 *
    // var(--rpx)) calc(0 * var(--rpx)) 0 #000`.
    return `calc(${x} * ${px}) calc(${y} * ${px}) 0 #000`
  },
)
/**
 * Shows through the letters only together with a transparent text colour and a background clipped
 * to the text.
 */
const metal = 'linear-gradient(180deg, #FFD700, #B8860B)'

/** `look` imitates what the service draws. */
export const subtitleEffects: {
  value: string
  name: string
  sample: string
  /**
   * Spread last in `subtitleLook`, so a `color` in here beats the user's chosen one; "none" sets
   * just a shadow and leaves that choice visible.
   */
  look: Record<string, string>
}[] = [
  {
    value: 'none',
    name: '无花字',
    sample: '默认',
    look: { textShadow: `0 calc(2 * ${px}) calc(4 * ${px}) rgba(0, 0, 0, 0.5)` },
  },
  {
    value: 'CS0003-000011',
    name: '经典描边',
    sample: '经典',
    look: {
      color: '#fff',
      textShadow: [...outline, `calc(4 * ${px}) calc(4 * ${px}) 0 #FF6B6B`].join(),
    },
  },
  {
    value: 'CS0001-000002',
    name: '霓虹发光',
    sample: '霓虹',
    look: { color: '#0ff', textShadow: `0 0 calc(8 * ${px}) #0ff, 0 0 calc(16 * ${px}) #0ff` },
  },
  {
    value: 'CS0005-000007',
    name: '金属质感',
    sample: '金属',
    look: {
      color: 'transparent',
      backgroundImage: metal,
      backgroundClip: 'text',
      webkitBackgroundClip: 'text',
    },
  },
  {
    value: 'CS0002-000004',
    name: '可爱粉',
    sample: '可爱',
    look: {
      color: '#FF69B4',
      textShadow: `calc(2 * ${px}) calc(2 * ${px}) 0 #fff, calc(-2 * ${px}) calc(-2 * ${px}) 0 #fff`,
    },
  },
  {
    value: 'CS0004-000009',
    name: '火焰燃烧',
    sample: '火焰',
    look: {
      color: '#FF4500',
      textShadow: `0 calc(-2 * ${px}) calc(4 * ${px}) #FF0, 0 calc(2 * ${px}) calc(4 * ${px}) #F00`,
    },
  },
]

/** The colours that subtitles can have. */
export const subtitleColors = [
  { value: '#FFFFFF', name: '白色' },
  { value: '#FFFF00', name: '黄色' },
  { value: '#00FF00', name: '绿色' },
  { value: '#00FFFF', name: '青色' },
  { value: '#FF69B4', name: '粉色' },
  { value: '#FFA500', name: '橙色' },
  { value: '#87CEEB', name: '天蓝' },
]

export interface SubtitleFont {
  value: string
  name: string
  family: string
  weight: number
}
/**
 * `comicFonts` spreads this list, so an entry added here is offered there as well.
 */
export const subtitleFonts: SubtitleFont[] = [
  { value: 'siyuanheiti', name: '思源黑体', family: 'Source Han Sans CN, sans-serif', weight: 500 },
  { value: 'siyuansongti', name: '思源宋体', family: 'Source Han Serif CN, serif', weight: 400 },
  { value: 'zhanku', name: '站酷快乐体', family: 'HappyZcool-2016, cursive', weight: 400 },
  { value: 'simsun', name: '宋体', family: 'SimSun, serif', weight: 400 },
  { value: 'microsoftyahei', name: '微软雅黑', family: 'Microsoft YaHei, sans-serif', weight: 400 },
]
/** Narrated stories have more to choose from. */
export const comicFonts: SubtitleFont[] = [
  ...subtitleFonts,
  { value: 'kaiti', name: '楷体', family: 'KaiTi, serif', weight: 400 },
  { value: 'zhanku2', name: '普惠体', family: 'Alibaba PuHuiTi, sans-serif', weight: 400 },
  { value: 'fzheiti', name: '方正黑体', family: 'FZHei-B01S, sans-serif', weight: 700 },
  { value: 'fzkaiti', name: '方正楷体', family: 'FZKai-Z03S, serif', weight: 400 },
  { value: 'fzfangsong', name: '方正仿宋', family: 'FZFangSong-Z02S, serif', weight: 400 },
  { value: 'fzshusong', name: '方正书宋', family: 'FZShuSong-Z01S, serif', weight: 400 },
  { value: 'yuanti', name: '圆体', family: 'Yuanti SC, sans-serif', weight: 400 },
]

/** How a line looks in the film, but for its size and place. */
export const subtitleLook = ({ color, flower }: SubtitleStyle, font?: SubtitleFont) => ({
  color,
  fontFamily: font?.family,
  fontWeight: font?.weight ?? 400,
  ...subtitleEffects.find(({ value }) => value === flower)?.look,
})
