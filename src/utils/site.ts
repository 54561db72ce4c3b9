import { device } from '@/shell/device'
import { asText } from './values'

const env = import.meta.env

/** Build settings of this tenant's app. */
export const siteConstants = {
  name: env.VITE_APP_NAME,
  siteroot: env.VITE_SITE_ROOT || location.origin,
  tenant_code: env.VITE_TENANT_CODE,
}

const domain = siteConstants.siteroot.replace(/\/$/, '')

export const siteConfig = {
  domain,
  host: () => domain,
  baseUrl: `${domain}/?s=`,
  tenantCode: () => siteConstants.tenant_code,
  /** Absolute address of a media path that the service returned. */
  fullUrl(address?: string | null): string {
    const path = asText(address)
    if (!path) return ''
    if (/^https?:/i.test(path)) return path
    if (path.startsWith('//')) return `https:${path}`
    return `${domain}/${path.replace(/^\/+/, '')}`
  },
  /** The service knows two kinds of phones. */
  getCurrentPlatform: () => (device.info().platform === 'ios' ? 'ios' : 'android'),
}

export const clientPlatform = env.VITE_CLIENT_PLATFORM

const withSlash = (folder: string) => folder.replace(/\/*$/, '/')

/** Base address of the demonstration pictures, with a "/" at the end. */
export const cdnUploadsBase = withSlash(env.VITE_CDN_UPLOADS_BASE || `${domain}/uploads`)

/** Folder with the pictures of the app's own small tools, with a "/" at the end. */
export const toolIconBase = withSlash(env.VITE_TOOL_ICONS_BASE || `${cdnUploadsBase}demo/tools`)

/** Stands for users without a picture of their own; empty: an icon does. */
export const defaultAvatarUrl = env.VITE_DEFAULT_AVATAR ?? ''

/** Takes whole addresses, too, as people copy them. */
const hostList = (text = '') =>
  text
    .toLowerCase()
    .split(/[\s,]+/)
    .map((entry) => entry.replace(/^(https?:)?\/\//, '').replace(/[/:].*/, ''))
    .filter(Boolean)

/** Hosts of the object store and of the service's own media, besides everything below "/uploads/". */
export const mediaHosts = hostList(env.VITE_MEDIA_HOSTS)

/** Hosts that deliver only videos, whatever their addresses end in. */
export const videoHosts = hostList(env.VITE_VIDEO_HOSTS)

/** Hosts of makers of songs, who may refuse to play them elsewhere. */
export const externalSoundHosts = hostList(env.VITE_SOUND_HOSTS)

/** Sites whose share links users paste. Such a link leads to a web page, not to a media file. */
export const shareLinkHosts = [
  'douyin.com',
  'iesdouyin.com',
  'tiktok.com',
  'kuaishou.com',
  'gifshow.com',
  'chenzhongtech.com',
  'xiaohongshu.com',
  'xhslink.com',
  'bilibili.com',
  'b23.tv',
  'weibo.com',
  'weibo.cn',
  't.cn',
  'ixigua.com',
  'toutiao.com',
  'huoshan.com',
  'pipix.com',
  'weixin.qq.com',
  'youtube.com',
  'youtu.be',
]
