/*
 * Gets a login code and asks the service about it until somebody has scanned it. `fetchCode` sets
 * the picture, the scene and the deadline and restarts the polling; `check` then ends it with a
 * token or a timeout. An empty `scene` means that there is no code to ask about.
 */
import { ref } from 'vue'
import { loginTimeout } from '@/account/login/login'
import { apiClient, ApiError } from '@/service/http'
import { siteConfig } from '@/utils/site'
import { usePolling } from '@/utils/usePolling'
import { asRecord, asText } from '@/utils/values'

/** How long the service waits for somebody to scan a code. */
const patience = 120_000

/** A code that the user scans with their WeChat. `finish` gets the token of whoever has done so. */
export function useScannedCode(finish: (token: string) => void, tellProblem: (text: string) => void) {
  const picture = ref('')
  let scene = ''
  let until = 0

  async function check(isCurrent: () => boolean) {
    const options = { silent: true, timeout: 10_000 }
    // A failed request counts as no login yet, so one lost answer does not end the wait.
    const reply = await apiClient
      .get('Tenant.CheckMiniappLoginStatus', { scene_id: scene }, options)
      .catch(() => undefined)
    // The page may have been left or the code replaced during the request. Such a late answer must
    // not sign anybody in.
    if (!isCurrent()) return
    const { status, logged_in, token } = asRecord(reply?.data)
    // Tested before the deadline, so a login that is reported late still counts.
    if (status === 'success' || logged_in === true) {
      clear()
      finish(asText(token))
    } else if (Date.now() > until) {
      clear()
      tellProblem('登录超时，请重新获取二维码')
    }
  }
  const polling = usePolling(check, 1000, () => scene !== '')

  function clear() {
    picture.value = scene = ''
    polling.stop()
  }

  /** Only the newest code counts. */
  async function fetchCode() {
    // Comes before the request: if that fails, no old picture is left to scan.
    clear()
    const tenant = { tenant_code: siteConfig.tenantCode() }
    const { data, msg } = await apiClient.get('Tenant.GetMiniappLoginQrcode', tenant, {
      silent: true,
      timeout: loginTimeout,
    })
    const { qrcode_url, scene_id, msg: reason } = asRecord(data)
    if (!qrcode_url) throw new ApiError(asText(reason) || msg || '获取二维码失败，请稍后重试')
    picture.value = siteConfig.fullUrl(asText(qrcode_url))
    scene = asText(scene_id)
    until = Date.now() + patience
    polling.restart()
  }

  return { picture, fetchCode }
}
