import { tellWechatFailure as tell } from '@/account/login/wechatLogin'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'

/** On the login page there is room to say what whoever runs the service has to mend. */
export function tellWechatFailure(error: unknown) {
  const isMisconfigured = error instanceof ShellFailure && error.errMsg.endsWith('not configured')
  if (!isMisconfigured) return tell(error, '微信登录: ')
  void dialogs.modal({
    title: '微信登录配置异常',
    content:
      '错误码-7：应用配置缺失。\n\n请确认：\n1. 微信开放平台应用已审核通过\n2. App签名与开放平台登记一致\n\n如刚修改过配置，请等待30分钟后重试。',
    confirmText: '我知道了',
    cancelText: '关闭',
  })
}
