/**
 * Lists the ready themes for a text and the categories that they are sorted into. A card carries
 * its category as a value, and `categories` gives that value its name for the user.
 */
export interface ThemeCard {
  name: string
  icon: string
  category: 'story' | 'love' | 'fantasy' | 'other'
  desc: string
}

/**
 * 'all' is the category of no card, so it has to be treated as no filter instead of being
 * compared. A new category needs an entry here and in the type of `ThemeCard`; the compiler does
 * not notice when this list lacks one.
 */
export const categories = [
  { value: 'all', name: '全部' },
  { value: 'story', name: '故事' },
  { value: 'love', name: '情感' },
  { value: 'fantasy', name: '幻想' },
  { value: 'other', name: '其他' },
] as const

/**
 * A card's name can serve as `topic` in the address of the copywriting form: with category "story"
 * and topic "深夜便利店" the theme becomes "深夜便利店". The category would set the theme only if the topic
 * were blank.
 */
export const copyThemeCards: ThemeCard[] = [
  { name: '深夜便利店', icon: 'ri-store-2-fill', category: 'story', desc: '城市夜晚的温暖邂逅' },
  { name: 'AI 觉醒', icon: 'ri-robot-2-fill', category: 'fantasy', desc: '当人工智能拥有意识' },
  { name: '末日后花园', icon: 'ri-flower-fill', category: 'fantasy', desc: '废墟中绽放的希望' },
  { name: '时光修理铺', icon: 'ri-time-fill', category: 'fantasy', desc: '修复遗憾的奇幻店铺' },
  { name: '匿名情书', icon: 'ri-mail-open-fill', category: 'love', desc: '藏在字里行间的暗恋' },
  { name: '逆行人生', icon: 'ri-history-fill', category: 'story', desc: '回到过去重新选择' },
  { name: '云端恋人', icon: 'ri-cloud-fill', category: 'love', desc: '跨越虚拟与现实的爱情' },
  { name: '怪谈电台', icon: 'ri-radio-2-fill', category: 'story', desc: '深夜收音机里的诡异故事' },
  { name: '星际快递员', icon: 'ri-rocket-2-fill', category: 'fantasy', desc: '穿梭银河的送货日常' },
  { name: '最后一个人类', icon: 'ri-footprint-fill', category: 'fantasy', desc: '孤独守望者的独白' },
  { name: '失物招领处', icon: 'ri-key-2-fill', category: 'story', desc: '每件失物背后都有故事' },
  { name: '反卷联盟', icon: 'ri-flashlight-fill', category: 'other', desc: '逃离内卷的奇幻冒险' },
  { name: '美食疗愈所', icon: 'ri-bowl-fill', category: 'other', desc: '用美食治愈受伤的心' },
  { name: '梦境设计师', icon: 'ri-zzz-fill', category: 'fantasy', desc: '定制你的专属美梦' },
  { name: '千年回响', icon: 'ri-ancient-gate-fill', category: 'other', desc: '文物背后的尘封往事' },
  { name: '猫咪侦探社', icon: 'ri-search-eye-fill', category: 'story', desc: '萌宠破案奇谭' },
  { name: '彩虹便利店', icon: 'ri-rainbow-fill', category: 'love', desc: 'LGBTQ+ 温暖日常' },
  { name: '宇宙漫游指南', icon: 'ri-planet-fill', category: 'fantasy', desc: '星辰大海的旅行日志' },
  { name: '古董咖啡店', icon: 'ri-cup-fill', category: 'other', desc: '每一杯咖啡都是一段记忆' },
  { name: '迷雾剧场', icon: 'ri-ghost-2-fill', category: 'story', desc: '悬疑反转的烧脑故事' },
]
