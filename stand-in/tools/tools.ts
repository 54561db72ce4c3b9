/*
 * Turns one fixed table of tools into two answers: the toolbox, which lists every category in
 * table order, and the hub, which has five sections of its own. Four of the hub's sections point
 * at the same arrays as the toolbox, so a tool changed in one of those categories changes in both
 * answers; the fifth is empty. Both answers run their lists through toItems, and the hub then adds
 * a description and a colour to each item. Neither answer reads the request, so callers get the
 * same content.
 */
import { sample } from '../samples'
import type { PublicMethods } from '../service'

/** The last one is a picture among the samples, or an icon. */
type Tool = [name: string, url: string, look: string]

/**
 * The order of categories and tools is part of the answer, since ids are counted from it: a
 * category put in the middle raises the id of those after it. The hub looks up four categories by
 * their exact names and asserts that they exist, so renaming one here alone would make the hub
 * call throw. A url is no key, as the banana page, for one, stands in two categories.
 */
const categories: Record<string, Tool[]> = {
  热门玩法: [
    ['盲盒手办', '/pages/image/imitate', 'toy.webp'],
    ['雨夜霓虹', '/pages/image/seedream', 'neon.webp'],
    ['中秋纸雕', '/pages/image/banana', 'moon.webp'],
    ['水墨山水', '/pages/prompt/index', 'ink.webp'],
  ],
  图片创作: [
    ['文字生图', '/pages/image/gpt-image', 'ri-image-ai-fill'],
    ['一键换装', '/pages/image/tryon', 'ri-t-shirt-2-fill'],
    ['生图改图', '/pages/image/banana', 'ri-image-edit-fill'],
    ['装修设计', '/pages/image/design', 'ri-sofa-fill'],
    ['局部改图', '/pages/image/inpaint', 'ri-brush-ai-fill'],
    ['AI写真', '/pages/ai-photo/index', 'ri-user-smile-fill'],
    ['证件照', '/pages/certificate-photo/index', 'ri-id-card-fill'],
    ['风格模仿', '/pages/image/imitate', 'ri-palette-fill'],
  ],
  营销推广: [
    ['智能带货', '/pages/agent/product-video', 'ri-shopping-cart-2-fill'],
    ['营销大师', '/pages/agent/marketing-master', 'ri-megaphone-fill'],
    ['AI模特', '/pages/video/kelingMix', 'ri-user-star-fill'],
    ['手持产品', '/pages/image/handhold', 'ri-hand-heart-fill'],
    ['电商笔记', '/pages/video/product-note', 'ri-sticky-note-fill'],
    ['AI文案', '/pages/copywriting/index', 'ri-quill-pen-ai-fill'],
    ['GEO优化', '/pages/geo/index', 'ri-search-eye-fill'],
    ['医美过程图', '/pages/video/medical-process', 'ri-heart-pulse-fill'],
    ['瘦身过程图', '/pages/video/slim-process', 'ri-body-scan-fill'],
    ['口播带货', '/pages/video/video-sales', 'ri-mic-ai-fill'],
  ],
  视频创作: [
    ['图生视频', '/pages/video/wanxiang?mode=img2video', 'ri-film-ai-fill'],
    ['全能创作', '/pages/video/allround', 'ri-movie-2-ai-fill'],
    ['爆款复刻', '/pages/video/hotcopy', 'ri-fire-fill'],
    ['HappyHorse', '/pages/video/happyhorse', 'icon-shipin'],
    ['漫画短剧', '/pages/drama/drama/index', 'ri-clapperboard-ai-fill'],
    ['AI创作', '/pages/creator/index', 'ri-movie-ai-fill'],
    ['短篇故事', '/pages/video/shortStory', 'ri-book-open-fill'],
    ['角色演员', '/pages/works/role', 'ri-user-star-fill'],
    ['去除字幕', '/pages/video/removeSubtitle', 'ri-eraser-fill'],
    ['去除水印', '/pages/video/removeWatermark', 'ri-drop-fill'],
    ['视频编辑', '/pages/video/videoEdit', 'ri-scissors-cut-fill'],
    ['视频超清', '/pages/video/upscale', 'ri-hd-fill'],
    ['动作模仿', '/pages/video/motion-control', 'ri-body-scan-fill'],
    ['视频重绘', '/pages/video/redraw', 'ri-paint-brush-fill'],
    ['图片去字幕', '/pages/video/removeImageSubtitle', 'ri-eraser-line'],
  ],
  视频模型: [
    ['即梦视频', '/pages/video/jimeng', 'ri-moon-fill'],
    ['可灵视频', '/pages/video/kling', 'ri-magic-fill'],
    ['万象视频', '/pages/video/wanxiang', 'ri-landscape-fill'],
    ['海螺视频', '/pages/video/hailuo', 'ri-water-flash-fill'],
    ['幻影创作', '/pages/video/sora', 'ri-ghost-2-fill'],
    ['瞬影成片', '/pages/video/veo', 'ri-flashlight-fill'],
    ['带货视频', '/pages/video/grok', 'ri-shopping-cart-2-fill'],
    ['爱诗视频', '/pages/video/reference-video', 'ri-gallery-fill'],
    ['漫画推文', '/pages/video/comic', 'ri-book-open-fill'],
    ['更多模型', '/pages/upstream/create', 'ri-magic-fill'],
  ],
  数字人与声音: [
    ['数字人口播', '/pages/dh/digital-human-clone', 'ri-user-voice-fill'],
    ['图片数字人', '/pages/dh/avatar-digital-human', 'ri-account-box-fill'],
    ['数字人Pro', '/pages/dh/digital-human-pro', 'ri-user-star-fill'],
    ['照片跳舞', '/pages/dh/animate-anyone', 'ri-disc-fill'],
    ['智能配音', '/pages/audio/tts', 'ri-mic-ai-fill'],
    ['歌曲创作', '/pages/music/index', 'icon-yinyue'],
    ['视频转文字', '/pages/video-text/extractText', 'ri-speech-to-text-fill'],
  ],
  日常工具: [
    ['图片裁剪', '/pages/minitools/crop', 'ri-crop-fill'],
    ['今日热搜', '/pages/minitools/hot', '🔥'],
    ['二维码生成', '/pages/minitools/qrcode', 'ri-qr-code-fill'],
    ['全部工具', '/pages/toolbox-v2/index', 'icon-gongju'],
    ['视频工坊', '/pages/video-hub-new/index', 'icon-AI'],
    ['旧版画板', '/pages/draw/index', ''],
  ],
  分销中心: [
    ['我的团队', '/pages/dealer/team', 'icon-yonghu'],
    ['推广海报', '/pages/dealer/poster', 'icon-fenxiao'],
  ],
}

/**
 * The ending alone decides. 'toy.webp' is a picture, while 'ri-crop-fill', the emoji '🔥' and an
 * empty look count as icons. A picture in another format would be sent out as an icon name.
 */
const isPicture = (look: string) => look.endsWith('.webp')
/**
 * At most one of icon and image_url is filled: 盲盒手办 gets an empty icon and the sample for
 * toy.webp, 文字生图 gets its icon name and an empty image_url. With an empty look both stay empty.
 * Ids start at 1 in each list, so they are unique only within their category or section.
 */
const toItems = (tools: Tool[]) =>
  tools.map(([name, url, look], place) => ({
    id: place + 1,
    name,
    url,
    icon: isPicture(look) ? '' : look,
    image_url: isPicture(look) ? sample(look) : '',
  }))

/** The hub gives its sections icons, and its tools colours and descriptions. */
const hub: [name: string, icon: string, tools: Tool[]][] = [
  ['视频创作', 'icon-shipin', categories.视频创作!],
  ['图片玩法', 'icon-tupian', categories.热门玩法!],
  ['声音工坊', 'icon-yinyue', categories.数字人与声音!],
  ['敬请期待', 'icon-AI', []],
  ['分销中心', 'icon-fenxiao', categories.分销中心!],
]
/**
 * Given out by place and repeated after five: the sixth tool of a section is blue again, and the
 * eighth is green (7 % 5 = 2). Each section starts over at blue.
 */
const colors = ['blue', 'purple', 'green', 'orange', 'teal']
/**
 * Keyed by the exact tool name and used by the hub only. A tool without an entry gets an empty
 * description, so a renamed tool loses its text without any error.
 */
const descriptions: Record<string, string> = {
  图生视频: '一张照片，变成会动的视频',
  智能配音: '上百种声音，一键读出文案',
}

/** What the tenant has put into the toolbox and the hub. */
export const toolMethods: PublicMethods = {
  'Tenant.GetToolboxConfig': () => ({
    data: Object.entries(categories).map(([name, tools], category) => ({
      id: category + 1,
      name,
      items: toItems(tools),
    })),
  }),
  'Tenant.GetVideoHubConfig': () =>
    hub.map(([name, icon, tools], section) => ({
      id: section + 1,
      name,
      icon,
      items: toItems(tools).map((tool, place) => ({
        ...tool,
        desc: descriptions[tool.name] ?? '',
        color_class: colors[place % colors.length],
      })),
    })),
}
