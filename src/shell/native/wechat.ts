import { CapacitorWechat } from '@capgo/capacitor-wechat'
import { ref } from 'vue'
import { drawing } from '../drawing'
import { ShellFailure } from '../failure'
import { fileOf, forgetFile } from '../files'
import { net } from '../net'
import { watchForReturn } from '../otherApp'
import type { ShellPhone } from '../phone'
import { base64Of } from './base64'

/** By which WeChat knows the tenant's app. Without it, the app knows no WeChat. */
const appId = import.meta.env.VITE_WECHAT_APP_ID

const isInstalled = ref(false)

/** From now on WeChat knows this phone, so its user must have agreed to the privacy policy. */
export async function meetWechat() {
  if (!appId) return
  const look = async () => void (isInstalled.value = (await CapacitorWechat.isInstalled()).installed)
  try {
    await CapacitorWechat.initialize({ appId })
    await look()
    // Who lacks WeChat may install it and come back.
    document.addEventListener('visibilitychange', look)
  } catch (error) {
    console.warn('[微信]', error)
  }
}

/** What the plug-in says, in the words of the shell. */
const reasons: [words: RegExp, reason: string][] = [
  [/cancelled|denied/, 'cancel'],
  [/not installed/, 'not installed'],
  [/not supported/, 'outdated'],
  [/not configured|arguments|initialize|Failed to send/, 'not configured'],
]

async function ask<Answer>(operation: keyof ShellPhone, call: () => Promise<Answer>): Promise<Answer> {
  if (!appId) throw new ShellFailure(operation, 'not available')
  try {
    return await call()
  } catch (error) {
    const { message, code } = error as { message: string; code?: string }
    // The user has begun anew. Whether the payment before was made, only the service knows.
    if (/superseded/.test(message) && operation !== 'payWithWechat')
      throw new ShellFailure(operation, 'cancel')
    const [, reason] = reasons.find(([words]) => words.test(message)) ?? []
    throw new ShellFailure(operation, reason ?? message, code)
  }
}

/** WeChat takes no card whose picture is larger than 32 KB. */
async function thumbnail(url: string) {
  const { filePath } = await net.download({ url, timeout: 3000 })
  const photo = fileOf(filePath)!
  forgetFile(filePath)
  const { width, height } = await createImageBitmap(photo)
  const size = Math.min(width, height)
  const from = { x: (width - size) / 2, y: (height - size) / 2, width: size, height: size }
  const small = { type: 'image/jpeg', quality: 0.8, width: 200, height: 200, background: '#fff' } as const
  const [picture] = await drawing.files([{ ...small, photos: [{ file: photo, from }] }])
  return `data:image/jpeg;base64,${await base64Of(picture!)}`
}

/** By which WeChat's answers are known as ours. One may belong to an earlier request, which was given up too soon. */
const state = crypto.randomUUID()

export const wechatsWays = {
  hasWechat: () => isInstalled.value,
  canPay: () => Boolean(appId),

  signInWithWechat: () =>
    ask('signInWithWechat', async () => {
      const answer = await CapacitorWechat.auth({ scope: 'snsapi_userinfo', state })
      if (answer.state && answer.state !== state) throw new Error('answers another question')
      return { code: answer.code }
    }),

  payWithWechat({ appid, partnerid, prepayid, noncestr, timestamp, sign, package: content }) {
    if (appid !== appId) console.error('[支付] 订单的 AppID 与应用的不同，微信会拒绝支付', appid, appId)
    return ask('payWithWechat', () =>
      CapacitorWechat.sendPaymentRequest({
        partnerId: partnerid,
        prepayId: prepayid,
        nonceStr: noncestr,
        timeStamp: String(timestamp),
        package: content,
        sign,
      }),
    )
  },

  shareToWechat({ title, summary, imageUrl, url, miniProgram }) {
    const sharing = ask('shareToWechat', async () => {
      if (!isInstalled.value) throw new Error('not installed')
      const thumbUrl = imageUrl && (await thumbnail(imageUrl).catch(() => undefined))
      const card = { scene: 0, title, description: summary, thumbUrl: thumbUrl || undefined }
      if (!miniProgram) return CapacitorWechat.share({ ...card, type: 'link', link: url })
      return CapacitorWechat.share({
        ...card,
        type: 'miniprogram',
        miniProgramUsername: miniProgram.id,
        miniProgramPath: miniProgram.path,
        miniProgramWebPageUrl: url,
      })
    })
    // Of a card whose sender stays in the chat, WeChat says nothing.
    let end!: () => void
    const silence = new Promise<void>((resolve) => (end = watchForReturn(() => resolve(), 500)))
    return Promise.race([sharing, silence]).finally(end)
  },
} satisfies Partial<ShellPhone>
