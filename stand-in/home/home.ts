/*
 * Supplies the home page with its cards, its grid of tools and its named settings. The content
 * stands in short tuples, which the methods unfold into objects on each call, taking ids from the
 * position and picture addresses from sample. Settings are looked up by key and leave as JSON
 * text.
 */
import { sample } from '../samples'
import { asText, type PublicMethods } from '../service'
import { toolExamples } from '../studio/clipTools'

/**
 * The picture is only the middle of a file name: 'music' becomes card-music.webp. A card without a
 * badge is sent with an empty text, so the field is present either way.
 */
type Card = [title: string, subtitle: string, picture: string, link: string, badge?: string]

const cards: Card[] = [
  ['AI 生图', '一句话出图', 'image', '/pages/image/gpt-image'],
  ['AI 视频', '照片动起来', 'video', '/pages/video/wanxiang?mode=img2video'],
  ['数字分身', '替你出镜', 'voice', '/pages/dh/digital-human-clone'],
  ['AI 音乐', '写词就成歌', 'music', '/pages/music/index', '上新'],
]

type Tool = [name: string, icon: string, target: string, badge?: string]

/**
 * Ids are positions counted from 1, so a tool inserted in the middle renumbers those after it. The
 * icon 'film' leads to tool-film.svg.
 */
const tools: Tool[] = [
  ['文字生图', 'image', '/pages/image/gpt-image', 'hot'],
  ['图生视频', 'film', '/pages/video/wanxiang?mode=img2video'],
  ['照片说话', 'talk', '/pages/dh/avatar-digital-human', 'new'],
  ['歌曲创作', 'song', '/pages/music/index'],
  ['生图改图', 'poster', '/pages/image/banana'],
  ['一键换装', 'dress', '/pages/image/tryon', 'vip'],
  ['漫画短剧', 'drama', '/pages/drama/drama/index'],
  ['智能配音', 'voice', '/pages/audio/tts'],
  ['每日签到', 'signin', '/pages/signin/index'],
  ['全部工具', 'all', '/pages/toolbox/index'],
  ['AI写真', 'human', '/pages/ai-photo/index'],
  ['证件照', 'photo', '/pages/certificate-photo/index'],
  ['AI创作', 'write', '/pages/creator/index'],
  ['短篇故事', 'story', '/pages/video/shortStory'],
  ['提示词广场', 'copy', '/pages/prompt/index'],
]

const feedAds = {
  enabled: 1,
  ads: [
    {
      position: 3,
      cover_height: 'lg',
      poster_text: '会员日',
      poster_sub: '全部模板随心用',
      title: '开通年卡，送 12000 积分',
      subtitle: '限时优惠',
      link_url: '/pages/level/index',
    },
    {
      position: 8,
      cover_height: 'sm',
      poster_text: '每日签到',
      poster_sub: '连签 7 天多得 110 积分',
      title: '签到领积分，做任务再加分',
      subtitle: '天天都有',
      link_url: '/pages/signin/index',
    },
  ],
}
/**
 * The tool examples are spread last, so an entry of theirs named home_feed_ad would replace the
 * advertisements here.
 */
const settings: Record<string, unknown> = { home_feed_ad: feedAds, ...toolExamples }

/** What the tenant has put on the home page. */
export const homeMethods: PublicMethods = {
  'Tenant.GetAdCards': () =>
    cards.map(([title, subtitle, picture, link_url, badge_text = ''], index) => ({
      id: index + 1,
      title,
      subtitle,
      image_url: sample(`card-${picture}.webp`),
      link_url,
      badge_text,
      status: 1,
    })),
  'Tenant.GetGridMenus': () => ({
    version: 1,
    data: tools.map(([name, icon, target, badge = ''], index) => ({
      id: index + 1,
      name,
      icon_url: sample(`tool-${icon}.svg`),
      target,
      badge,
    })),
  }),
  'Tenant.GetHomeCardsVersion': () => ({ grid_version: 1, adcards_version: 1 }),
  'Tenant.GetConfig': ({ body }) => {
    // An unknown key gives an empty config_value rather than an error. A known one is turned into
    // a string, so the caller has to parse config_value a second time after reading the answer
    // itself.
    const setting = settings[asText(body.config_key)]
    return { config_value: setting ? JSON.stringify(setting) : '' }
  },
}
