/*
 * Measures and clears what the app has stored, apart from the protected keys. `clearableKeys`
 * decides what may go, while `cacheGroups` only gives names to some of it for the question. A
 * clear therefore removes more than the groups list, which is why the question mentions
 * preferences separately.
 */
import { sweepStored } from '@/service/session/cachePurge'
import { clearableKeys, clearStored } from '@/service/session/ownThings'
import { confirmDeletion } from '@/shell/dialogs'
import { storage } from '@/shell/storage'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'

/** What a cleared cache keeps: the login, the privacy consent and the tenant. */
const protectedStorageKeys = [
  'KEY_BOT_TOKEN',
  'KEY_BOT_USERINFO',
  'KEY_BOT_OWNER',
  'KEY_BOT_PRIVACY_POLICY_AGREED',
  'KEY_BOT_TENANT_CODE',
  'KEY_BOT_PID',
  'KEY_BOT_WEBCONFIG',
  'TOKEN',
  'userInfo',
  'TOKEN_INFO',
]

/** What the question names. */
const cacheGroups = {
  '首页装修 & 界面样式': [
    'home_page_design_cache',
    'miniapp_style',
    'CACHED_TAB_LIST',
    'CACHED_TAB_LIST_VERSION',
    'asset_groups',
  ],
  页面跳转记录: ['worksNav', 'worksTab', 'forceRefreshWorks', 'activeNav', 'promptPopupOpen'],
  '临时数据 & 日志': ['_CRASH_LOG', '_lastLoginTime', 'TABBAR_FETCHING'],
}

function sizeOf(keys: string[]): number {
  const values = keys.map(storage.get).filter(Boolean)
  // The length of the JSON text stands for the size, so quotes and brackets count too.
  return values.reduce<number>((sum, value) => sum + JSON.stringify(value).length, 0)
}

export function sizeText(bytes: number): string {
  if (!bytes) return '0KB'
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)}KB` : `${(kilobytes / 1024).toFixed(1)}MB`
}

/** How much a clear would free; an empty text for nothing. */
export function cacheSize(): string {
  // Counts everything clearable, including preferences that no group names.
  const bytes = sizeOf(clearableKeys(protectedStorageKeys))
  return bytes ? sizeText(bytes) : ''
}

/** Asks first, and resolves to whether the cache was cleared. The user centre then opens anew. */
export async function clearAppCache(): Promise<boolean> {
  const clearable = clearableKeys(protectedStorageKeys)
  // Keeps only keys that would really go, and drops empty groups before the lines are numbered.
  const groups = Object.entries(cacheGroups)
    .map(([label, keys]) => ({ label, keys: keys.filter((key) => clearable.includes(key)) }))
    .filter(({ keys }) => keys.length)
  // Preferences alone do not lead to a question, and they stay.
  if (!groups.length) {
    uiKit.toast('暂无缓存数据')
    return false
  }

  const lines = groups.map(({ label, keys }, index) => {
    const size = sizeOf(keys)
    return `${index + 1}. ${label}${size ? `（${sizeText(size)}）` : ''}`
  })
  const question = `将清除以下数据：\n${lines.join('\n')}\n\n偏好设置也会清除。\n登录状态、草稿和已付费的内容等将保留。`
  if (!(await confirmDeletion(question, { title: '清除缓存', confirmText: '清除' }))) return false

  // Looks the keys up again, since more may have been stored while the question was open.
  clearStored(clearableKeys(protectedStorageKeys))
  void sweepStored()
  uiKit.toast('缓存已清除', 'success')
  // The path is handed to `reLaunch` by the timer, after the toast has been up for 800 ms. The
  // caller gets its result without waiting for that.
  setTimeout(pageNav.reLaunch, 800, '/pages/user/index')
  return true
}
