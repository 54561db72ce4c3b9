/**
 * Pure data: a type with a key, a name and a short description, and a built-in list of sixteen
 * entries in which no key occurs twice. The array is readonly to the compiler but its entries are
 * not, so a write to one reaches every importer.
 */
export interface CopyType {
  key: string
  name: string
  desc: string
}

/** Until the service names its own. */
export const copyTypes: readonly CopyType[] = [
  { key: 'friend', name: '朋友圈', desc: '走心短句，适合发日常' },
  { key: 'rainbow', name: '彩虹屁', desc: '夸人专用，夸得真诚不尴尬' },
  { key: 'love', name: '土味情话', desc: '一句话把气氛拉满' },
  { key: 'sentence', name: '精美句子', desc: '可做视频文案、标题' },
  { key: 'review', name: '云音乐热评', desc: '高赞评论，天然适合口播' },
  { key: 'reply', name: '神回复', desc: '评论区金句，适合做反转' },
  { key: 'dgryl', name: '打工人语录', desc: '职场嘴替，句句扎心' },
  { key: 'dujitang', name: '毒鸡汤', desc: '反转收尾，适合做钩子' },
  { key: 'lzmy', name: '励志古言', desc: '古文励志 ＋ 白话译文' },
  { key: 'dialogue', name: '经典台词', desc: '影视金句，适合解说' },
  { key: 'verse', name: '优美诗句', desc: '古诗词名句，配图配文' },
  { key: 'mgjuzi', name: '民国句子', desc: '文艺腔调，适合情绪号' },
  { key: 'qingshi', name: '古代情诗', desc: '情感文案专用' },
  { key: 'mnpara', name: '小段子', desc: '轻松叙事，适合口播' },
  { key: 'joke', name: '雷人笑话', desc: '搞笑素材，涨互动' },
  { key: 'one', name: 'ONE一个', desc: '每日一句，日更图文' },
]
