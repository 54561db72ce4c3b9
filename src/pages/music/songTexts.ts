/*
 * Holds ready descriptions for a song and the wording of two kinds of text improvement. In the
 * first mode, settle in song.ts marks a prompt ready only when it equals a template character for
 * character. Both Polish objects spread the same label and failure text.
 */
import type { Polish } from '@/studio/cards/polish'

/** Descriptions to start from. They say enough to be made into a song as they stand. */
export const songTemplates = Object.entries({
  春日恋歌: '春风拂过花瓣飘落，阳光洒在你微笑的脸庞，轻柔的吉他伴着甜蜜旋律',
  都市夜行: '霓虹灯下穿梭城市，耳机里播放着节奏感十足的电子流行，脚步轻盈',
  追梦少年: '背上行囊踏上旅途，热血摇滚燃起青春的火焰，永不言弃的信念',
  温柔告白: '月光下的钢琴前奏，R&B的律动中诉说着心底最深处的爱意',
  夏日狂欢: '海滩派对嗨翻全场，嘻哈节奏带动全场气氛，冰饮加阳光的完美组合',
  古风雅韵: '水墨山水间一袭白衣，古筝琴声悠扬，中国传统乐器与现代编曲的碰撞',
  孤独星球: '深夜独坐窗前，爵士乐缓缓流淌，一杯咖啡伴着淡淡的思念',
  力量觉醒: '重金属吉他撕裂寂静，鼓点如心跳般强劲，冲破一切束缚的力量',
}).map(([title, prompt]) => ({ title, prompt }))

const polish: Polish = { label: '提示词智能优化', failed: '优化失败' }

export const polishLyrics: Polish = {
  ...polish,
  instruction: '请帮我优化下面的歌词，让它更优美、更押韵、更适合谱曲：\n\n',
  missing: '请先输入歌词',
}
export const polishDescription: Polish = {
  ...polish,
  instruction:
    '请帮我优化下面的歌曲描述，让风格、情绪、编曲和演唱方式的描述更清晰具体，便于 AI 理解后创作歌曲。直接输出优化后的描述，不要解释：\n\n',
  missing: '请先输入歌曲描述',
}
