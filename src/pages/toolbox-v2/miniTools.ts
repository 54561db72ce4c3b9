/*
 * Holds a fixed catalogue of small tools by category, gives each the shape of a tool that a tenant
 * configures, and finds tools by text. All of it is built once, at import: the categories become
 * the exported catalogue, and the catalogue becomes the search index. An edit to the categories
 * therefore reaches both. A search hands back the very objects of the catalogue, in its order.
 */
import type { Tool } from '@/pages/toolbox/useToolConfig'
import { toolIconBase } from '@/utils/site'

interface MiniTool {
  /** Names its page and its picture. */
  key: string
  name: string
  desc: string
  /** Stands for a picture that does not load. */
  icon: string
  badge?: string
  /** Announced, but not there yet. */
  soon?: boolean
}

interface Category<Item> {
  /** Also picks the layout. */
  id: 'inspire' | 'media' | 'text' | 'daily'
  name: string
  /**
   * Not searched: '免费' finds nothing, though two tips hold it.
   */
  tip?: string
  tools: Item[]
}

const badge = 'NEW'

/**
 * The order here is also that of the catalogue and of what a search finds.
 */
const categories: Category<MiniTool>[] = [
  {
    id: 'inspire',
    name: '灵感选题',
    tip: '每日更新 · 免费',
    tools: [
      { key: 'hot', name: '今日热搜', desc: '五平台榜单 · 找选题', icon: '🔥', badge },
      { key: 'copywriting', name: '文案灵感', desc: '16 类金句 · 一键改写', icon: '💡', badge },
      { key: 'qc', name: '文案质检', desc: '违禁词 · 错别字自查', icon: '🔍', badge },
      { key: 'news', name: '资讯选题', desc: '简报 · 社会 · 互联网', icon: '📰', badge },
    ],
  },
  {
    id: 'media',
    name: '图片视频',
    tools: [
      { key: 'compress', name: '图片压缩', desc: '大图秒变小图', icon: '🗜️', badge },
      { key: 'grid9', name: '九宫格切图', desc: '一键切成九张', icon: '🔳', badge },
      { key: 'crop', name: '图片裁剪', desc: '方图 / 竖屏 / 横屏', icon: '📐', badge },
      { key: 'watermark', name: '图片加水印', desc: '文字水印 · 可平铺', icon: '🔖', badge },
      { key: 'convert', name: '格式转换', desc: 'JPG / PNG 互转', icon: '🔄', badge },
      { key: 'pickcolor', name: '图片取色', desc: '提取主色色值', icon: '🎨', badge },
      { key: 'qrcode', name: '二维码生成', desc: '文字链接转二维码', icon: '🔗' },
      { key: 'longimage', name: '长图拼接', desc: '多图竖拼 · 一键成图', icon: '🧩', badge },
    ],
  },
  {
    id: 'text',
    name: '文本与计算',
    tip: '文本与数字 · 即输即得',
    tools: [
      { key: 'wordcount', name: '字数统计', desc: '中英文字数 · 阅读时长', icon: '🔤', badge },
      { key: 'dedup', name: '文本去重', desc: '按行去重 · 可排序', icon: '🧹', badge },
      { key: 'base64', name: 'Base64 编解码', desc: '支持中文 · 双向转换', icon: '🔐', badge },
      { key: 'timestamp', name: '时间戳转换', desc: '秒 / 毫秒 · 日期互转', icon: '⏱️', badge },
      { key: 'texttool', name: '文本工具', desc: '简繁 · 拼音 · 金额大写', icon: '🔠', badge },
      { key: 'calc', name: '万能计算器', desc: '四则运算 · 括号 · 乘方', icon: '🔢', badge },
      { key: 'radix', name: '进制转换', desc: '2/8/10/16 互转', icon: '🔣', badge },
      { key: 'color', name: '颜色转换', desc: 'HEX / RGB / HSL', icon: '🌈', badge },
    ],
  },
  {
    id: 'daily',
    name: '日常工具',
    tip: '打开即用 · 免费',
    tools: [
      { key: 'unit', name: '单位换算', desc: '长度重量面积体积', icon: '📏' },
      { key: 'loan', name: '贷款计算器', desc: '月供 · 总利息', icon: '🏦' },
      { key: 'trash', name: '垃圾分类', desc: '一键查分类', icon: '♻️' },
      { key: 'prompter', name: '提词器', desc: '口播录制滚动提词', icon: '🎤', badge },
    ],
  },
]

export type ListedTool = Tool & Omit<MiniTool, 'key'>

/**
 * The key lives on only in the two addresses: `hot` gives `/pages/minitools/hot` and `hot.png`,
 * the latter put straight behind the base with no slash added.
 */
const toListed = ({ key, ...tool }: MiniTool): ListedTool => ({
  ...tool,
  url: `/pages/minitools/${key}`,
  image_url: `${toolIconBase}${key}.png`,
})

/** The small tools that come with the app. */
export const miniToolCatalogue: Category<ListedTool>[] = categories.map((category) => ({
  ...category,
  tools: category.tools.map(toListed),
}))

/**
 * Joined with spaces, so a search may run across the joins: '互转 文本' matches the end of a
 * description and the start of '文本与计算'. The name of a category finds all its tools. A blank text
 * finds every tool, since any string includes ''.
 */
const searchIndex = miniToolCatalogue.flatMap(({ name, tools }) =>
  tools.map((tool) => ({ tool, words: `${tool.name} ${tool.desc} ${name}`.toLowerCase() })),
)

/** The tools whose name, description or category holds the text. */
export const findMiniTools = (text: string) =>
  searchIndex.filter(({ words }) => words.includes(text.trim().toLowerCase())).map(({ tool }) => tool)
