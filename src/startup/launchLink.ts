import type { Query } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { pageNav } from '@/utils/page'
import { siteConfig } from '@/utils/site'

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** A scene packs several values into one parameter, as "key=value" joined by "&". */
function readScene(scene: string): Query {
  const pairs = decoded(scene)
    .split('&')
    .map((pair) => pair.split('='))
  return Object.fromEntries(pairs.map(([key, value = '']) => [key, value]))
}

/** The ticket of a desktop that waits for its login: 32 hexadecimal characters, alone or within a longer text. */
export function extractScanTicket(text: string): string {
  const plain = decoded(text.trim())
  const named = /(?:scan_login_ticket|ticket|s)=([0-9a-f]{32})/i.exec(plain)
  return named?.[1] ?? (/^[0-9a-f]{32}$/i.test(plain) ? plain : '')
}

/** Keeps the ticket for 3 minutes and shows the user centre. */
export function takeScanTicket({ scan_login_ticket, ticket, q, s, scene }: Query) {
  const inScene = readScene(scene ?? '')
  const found =
    extractScanTicket(scan_login_ticket || ticket || q || s || '') ||
    extractScanTicket(inScene.scan_login_ticket || inScene.ticket || inScene.s || scene || '')
  if (!found) return
  localStore.set('PENDING_SCAN_LOGIN_TICKET', found, 180)
  setTimeout(() => pageNav.switch('/pages/user/index'), 300)
}

/** Notes which login a mini-program waits for; "" when the link names none. */
export function recordMiniappLoginScene({ scene }: Query): string {
  if (!scene) return ''
  const { login = '' } = readScene(scene)
  if (!login) {
    console.info('[App] 启动场景不含登录标识')
    return ''
  }
  localStore.set('PENDING_MINIAPP_LOGIN_SCENE', login, 300)
  localStore.set('PENDING_MINIAPP_LOGIN_SCENE_AT', Date.now())
  storage.set('PENDING_MINIAPP_LOGIN_SCENE_RAW', login)
  storage.set('PENDING_MINIAPP_LOGIN_SCENE_RAW_AT', Date.now())
  return login
}

const isUser = (id: string | undefined) => Boolean(id) && id !== '0'

/** Which tenant the link belongs to and who sent it. The first inviter stays, unless a scanned scene names one. */
export function readInvitation(query: Query) {
  const scene = readScene(query.scene ?? '')
  const tenant = scene.t || query.t || query.tenant_code || siteConfig.tenantCode()
  localStore.set('TENANT_CODE', tenant)

  const scanned = [scene.user_id, scene.uid].find(isUser)
  if (scanned) localStore.set('PID', scanned)
  else if (query.user_id && !localStore.get('PID')) localStore.set('PID', query.user_id)
}
