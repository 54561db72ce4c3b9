import { askWechat } from '@/account/login/wechatIdentity'
import { apiClient, ApiError } from '@/service/http'
import type { Query } from '@/shell/pages'
import { parseQuery } from '@/shell/pages'
import { asNumber, asRecord, asText } from '@/utils/values'

/** The tenant that a scanned code names: in `scene` ("tid=5&from=web"), or else by itself. 0 when it names none. */
export function tenantOf({ tenant_id, scene = '' }: Query): number {
  const { tid = tenant_id } = parseQuery(scene)
  return parseInt(tid ?? '') || 0
}

/** Lets the tenant tell the user in WeChat about answers. Resolves to the message template, if there is one. */
export async function bindFeedbackNotify(tenant_id: number): Promise<string> {
  const { code } = await askWechat().catch((error) => {
    console.warn('[反馈通知]', error)
    throw new ApiError('微信登录失败，请检查网络后重试')
  })
  if (!code) throw new ApiError('获取微信登录凭证失败，请重试')

  const answer = await apiClient.post('Complaint.BindNotify', { code, tenant_id }, { silent: true })
  const payload = asRecord(answer.data?.data ?? answer.data)
  if (answer.code !== 200 && !asNumber(payload.id))
    throw new ApiError(answer.msg || asText(payload.msg) || '绑定失败，请重试')
  return asText(payload.template_id)
}
