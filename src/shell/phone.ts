import { ShellFailure } from './failure'
import { playedPayments } from './playedPayments'

/**
 * What only a phone can do. In a browser the operations reject with "not available", so that a page can lead the
 * user another way. Other reasons are "cancel", "not installed", "outdated", "not configured", "restricted" by the phone's own settings, and
 * "deferred" until somebody else allows it.
 */
export interface ShellPhone {
  /** The phone's own first-run dialog has been accepted; false where there is none. */
  hasPrivacyConsent(): boolean
  /** The app's own page in the system settings, where the user opens the album or the network to it. */
  openAppSettings(): Promise<void>

  hasWechat(): boolean
  /** What this phone can sign in with, such as "apple". A browser has no such list. */
  signInServices?(): Promise<string[]>
  signInWithWechat(): Promise<WechatIdentity>
  signInWithApple(): Promise<AppleIdentity>
  /** One-click login with the number that the carrier knows. */
  carrierLogin?: CarrierLogin

  /** Whether it can take money for what the tenant sells. Only then do the next ones work. */
  canPay(): boolean
  payWithWechat(order: WechatAppPayParams): Promise<void>
  /** Those of the products that the store sells. */
  appleProducts(productIds: string[]): Promise<string[]>
  buyFromApple(productId: string, orderId: string, type: ApplePurchase['type']): Promise<ApplePurchase>
  /** What Apple has charged and the app has not finished. It may have ended before it heard of the purchase. */
  unfinishedApplePurchases(): Promise<ApplePurchase[]>
  finishApplePurchase(id: string): Promise<void>

  shareToWechat(card: WechatCard): Promise<void>
}

/** Either `code`, or `openid` with `accessToken`. */
export interface WechatIdentity {
  code?: string
  openid?: string
  unionid?: string
  accessToken?: string
}

export interface AppleIdentity {
  identityToken: string
  openid?: string
  /** Told only at the first sign-in. */
  user?: unknown
}

export interface CarrierResult {
  /** "600000" is success. */
  resultCode: string
  msg?: string
  token?: string
}

export interface CarrierLogin {
  setAuthSDKInfo(key: string, done: () => void): void
  checkEnvAvailable(type: number, done: (result: CarrierResult) => void): void
  /** Opens the carrier's own page. */
  getLoginToken(
    timeout: number,
    look: Record<string, unknown>,
    onResult: (result: CarrierResult) => void,
    onEvent: (result: CarrierResult) => void,
    onWidget: (event: { widgetId: string }) => void,
  ): void
  quitLoginPage(): void
}

/** The receipt proves to the service that the order is paid. It is shown and logged nowhere. */
export interface ApplePurchase {
  id: string
  /** The service's order that it was made for. */
  orderId: string
  /** 1: a membership, 2: points. */
  type: 1 | 2
  receipt: string
}

/** As the service signed it. */
export interface WechatAppPayParams {
  appid: string
  partnerid: string
  prepayid: string
  package: string
  noncestr: string
  timestamp: number
  sign: string
}

export interface WechatCard {
  title: string
  summary: string
  imageUrl: string
  /** The web page that the card opens, also where the mini-program cannot be opened. */
  url: string
  miniProgram?: { id: string; path: string }
}

const notAvailable = (operation: keyof ShellPhone) => () =>
  Promise.reject(new ShellFailure(operation, 'not available'))

export const phone: ShellPhone = {
  hasPrivacyConsent: () => false,
  openAppSettings: notAvailable('openAppSettings'),
  hasWechat: () => false,
  signInWithWechat: notAvailable('signInWithWechat'),
  signInWithApple: notAvailable('signInWithApple'),
  canPay: () => false,
  payWithWechat: notAvailable('payWithWechat'),
  appleProducts: notAvailable('appleProducts'),
  buyFromApple: notAvailable('buyFromApple'),
  unfinishedApplePurchases: async () => [],
  finishApplePurchase: notAvailable('finishApplePurchase'),
  shareToWechat: notAvailable('shareToWechat'),
  // A build for users leaves this out.
  ...(import.meta.env.MODE === 'demo' ? playedPayments : {}),
}
