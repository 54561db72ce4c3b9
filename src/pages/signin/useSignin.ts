import { ref } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { useUserStore } from '@/stores/user'
import { askRecord } from '@/utils/askService'
import { showAccountChange } from '@/utils/showAccountChange'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'
import { showRewardFailure } from './showRewardFailure'

/** What a day of the streak brings. */
export interface SigninDayReward {
  day_number: number
  reward_points: number
}
export interface SigninStatus {
  /** Days in a row. */
  streak: number
  today_signed: boolean
  today_points: number
}
export interface SigninResult extends SigninDayReward {
  reward_desc: string
}

const readDay = ({ day_number, reward_points }: Fields): SigninDayReward => ({
  day_number: asNumber(day_number),
  reward_points: asNumber(reward_points),
})

/** The user's daily sign-in. `showResult` tells them what it has brought. */
export function useSignin(showResult: (result: SigninResult) => void) {
  const days = usePagedList(async () => {
    const { config } = await askRecord('Signin.GetSigninConfig')
    return { list: (Array.isArray(config) ? config : []).map((day) => readDay(asRecord(day))) }
  }, Infinity)

  const status = ref<SigninStatus>({ streak: 0, today_signed: false, today_points: 0 })
  /** Until then the page waits with the button, which would say something else a moment later. */
  const wasAsked = ref(!useUserStore().hasLogin())
  let lastRead = 0
  /** Resolves to whether the service has told. A failure changes nothing. */
  async function loadSigninStatus(): Promise<boolean> {
    const thisRead = ++lastRead
    try {
      const answer = await askRecord('Signin.GetSigninStatus')
      if (thisRead !== lastRead) return false
      status.value = {
        streak: asNumber(answer.streak),
        today_signed: Boolean(answer.today_signed),
        today_points: asNumber(answer.today_points),
      }
      return true
    } catch (error) {
      console.warn('Signin.GetSigninStatus error:', error)
      return false
    } finally {
      wasAsked.value = true
    }
  }

  const isSigning = ref(false)
  async function performSignin() {
    if (isSigning.value) return
    if (status.value.today_signed) return uiKit.toast('今天已经签到过了')
    isSigning.value = true
    try {
      const answer = await askRecord('Signin.DoSignin', {}, { verb: 'post' })
      lastRead++ // An older answer does not know of it.
      const result = { ...readDay(answer), reward_desc: asText(answer.reward_desc) }
      status.value = {
        streak: asNumber(answer.streak),
        today_signed: true,
        today_points: result.reward_points,
      }
      showResult(result)
    } catch (error) {
      // The answer may have been lost, now or at an earlier try.
      const isKnown = await loadSigninStatus()
      const { today_signed, streak, today_points } = status.value
      if (today_signed) showResult({ day_number: streak, reward_points: today_points, reward_desc: '' })
      else showRewardFailure(error, '签到失败', isKnown)
    } finally {
      isSigning.value = false
      void showAccountChange()
    }
  }

  return { days, status, wasAsked, loadSigninStatus, isSigning, performSignin }
}
