/** How a page's files get into the object store. */
export interface StoreRoute {
  /** Begins the names of the stored files; without it they keep their own. */
  prefix?: string
  /** How the page asks for the permission to upload; by POST when not given. */
  grantBy?: 'get' | 'post'
  /** Marks the stored file as readable by everyone. */
  publicRead?: boolean
  /** The stored file is audited under this name. */
  audit?: string
  /** The stored file is checked like the media of a submit, under this name. */
  precheck?: string
  /** What the checks of an upload field are called for files that come this way. */
  scenes?: { image: string; video: string }
  /** What the store does not take goes through the service. */
  fallback?: boolean
}

/** What is not checked on its way is checked by the upload field. */
export const storeRoutes = {
  hailuo: { prefix: 'hailuo' },
  redraw: { prefix: 'redraw' },
  wanxiang: {
    prefix: 'wanxiang',
    fallback: true,
    scenes: { image: 'Wanxiang.Upload', video: 'Wanxiang.Upload[参考视频]' },
  },
  pixverse: { prefix: 'pixverse', fallback: true, precheck: 'Pixverse.Upload' },
  hotcopy: { grantBy: 'get', publicRead: true, audit: 'Hotcopy.Upload' },
  hotcopyWorkspace: { grantBy: 'get', publicRead: true, audit: 'HotcopyWorkspace.Upload' },
  videoEdit: { grantBy: 'get', publicRead: true, audit: 'VideoEdit.Upload' },
  watermark: { grantBy: 'get', publicRead: true, audit: 'VideoEdit.Watermark', prefix: 'wm' },
  removeSubtitle: { audit: 'RemoveSubtitle.Upload' },
  digitalHumanClone: { grantBy: 'get', precheck: 'DigitalHumanClone.UploadVideo' },
  digitalHumanPro: { grantBy: 'get', precheck: 'DigitalHumanPro.UploadVideo' },
} satisfies Record<string, StoreRoute>
