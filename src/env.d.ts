interface ImportMetaEnv {
  /** The service's site root; empty in the demonstration: the site that serves this page. */
  readonly VITE_SITE_ROOT: string
  readonly VITE_TENANT_CODE: string
  readonly VITE_APP_NAME: string
  /** Tells the service which client is calling. */
  readonly VITE_CLIENT_PLATFORM: string
  /** Where the demonstration pictures are kept; without it: the site's own uploads. */
  readonly VITE_CDN_UPLOADS_BASE?: string
  /** Folder with the pictures of the small tools; without it: the demonstration's. */
  readonly VITE_TOOL_ICONS_BASE?: string
  /** The picture of users who have none; without it: an icon. */
  readonly VITE_DEFAULT_AVATAR?: string
  /** Hosts of the object store and of the service's media, separated by commas. */
  readonly VITE_MEDIA_HOSTS?: string
  /** Hosts that deliver only videos, separated by commas. */
  readonly VITE_VIDEO_HOSTS?: string
  /** Hosts of makers of songs, who may refuse to play them elsewhere, separated by commas. */
  readonly VITE_SOUND_HOSTS?: string
  /** By which WeChat knows the phone app; without it, the app knows no WeChat. */
  readonly VITE_WECHAT_APP_ID?: string
  /** The phone app's number in the stores. Each upload needs a higher one. */
  readonly VITE_APP_BUILD?: string
}
