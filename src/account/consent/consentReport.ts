import { askRecord, askService } from '@/service/askService'
import { useSession } from '@/service/session/session'
import { asText } from '@/utils/values'
import {
  biometricConsentVersion,
  forgetWithdrawal,
  hasBiometricConsent,
  hasUntoldWithdrawal,
  saveBiometricConsent,
} from './consent'

/** The service's copy of the user's consent to the use of their face and voice. The phone's own decides. */
let newest = 0
let lastReport: Promise<unknown> = Promise.resolve()

/** Tells the service what the user has decided. Reports go one after the other, so that the last decision wins. */
export function reportConsent(): Promise<unknown> {
  const own = ++newest
  const { account } = useSession()
  const isCurrent = () => own === newest && useSession().account === account

  async function send() {
    if (!account || !isCurrent()) return
    const agreed = hasBiometricConsent() ? 1 : 0
    const body = { agreed, source: 'page', version: biometricConsentVersion }
    await askService('Tenant.userSaveConsentConfig', body, { verb: 'post' })
    if (isCurrent()) forgetWithdrawal()
  }
  return (lastReport = lastReport.then(send).catch(() => undefined))
}

/** Sends a withdrawal that has not reached the service yet. */
export async function tellWithdrawal() {
  if (useSession().hasLogin() && hasUntoldWithdrawal()) await reportConsent()
}

/** Takes over a consent that was given on another phone. Resolves to its time in the service's words. */
export async function restoreConsent(): Promise<string | undefined> {
  await tellWithdrawal()
  const { account } = useSession()
  if (!account || hasUntoldWithdrawal()) return undefined
  const before = newest
  const consent = await askRecord('Tenant.userConsentConfig').catch(() => undefined)
  // The user may have decided meanwhile.
  if (!Number(consent?.agreed) || before !== newest || useSession().account !== account) return undefined
  saveBiometricConsent(asText(consent?.source) || 'server')
  return asText(consent?.agreed_at)
}
