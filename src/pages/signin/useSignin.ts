import { ref } from 'vue'
import { askRecord } from '@/service/askService'
import { mayHaveRun } from '@/service/http'
import { showAccountChange } from '@/service/showAccountChange'
import { useUserStore } from '@/service/user'
import { formatDateTime } from '@/utils/time'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asText, type Fields, isYes, rowsOf } from '@/utils/values'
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

const today = () => formatDateTime(Date.now()).slice(0, 10)
const alreadySigned = '今天已经签到过了'

/** The user's daily sign-in. `showResult` tells them what it has brought. */
export function useSignin(showResult: (result: SigninResult) => void) {
  const user = useUserStore()
  const days = ref<SigninDayReward[]>([])
  const status = ref<SigninStatus>()
  /** On which day the status was read, by the service's clock. */
  let statusDay = ''
  const hasFailed = ref(false)
  let lastRead = 0

  /** Resolves to whether the service has told. What was known stays when it does not. */
  async function loadSignin(): Promise<boolean> {
    const thisRead = ++lastRead
    const day = today()
    hasFailed.value = false
    try {
      const visitor: Fields = {}
      const [{ config }, answer] = await Promise.all([
        askRecord('Signin.GetSigninConfig'),
        user.hasLogin() ? askRecord('Signin.GetSigninStatus') : visitor,
      ])
      if (thisRead !== lastRead) return false
      days.value = rowsOf(config).map(readDay)
      status.value = {
        streak: asNumber(answer.streak),
        today_signed: isYes(answer.today_signed),
        today_points: asNumber(answer.today_points),
      }
      statusDay = day
      return true
    } catch (error) {
      console.warn('[签到]', error)
      if (thisRead === lastRead) hasFailed.value = true
      return false
    }
  }

  async function sign() {
    try {
      const answer = await askRecord('Signin.DoSignin', {}, { verb: 'post' })
      const result = { ...readDay(answer), reward_desc: asText(answer.reward_desc) }
      status.value = {
        streak: asNumber(answer.streak),
        today_signed: true,
        today_points: result.reward_points,
      }
      showResult(result)
      void loadSignin() // An older answer, still on its way, does not know of it.
    } catch (error) {
      const isKnown = await loadSignin()
      const { today_signed, streak = 0, today_points = 0 } = status.value ?? {}
      if (today_signed && mayHaveRun(error))
        showResult({ day_number: streak, reward_points: today_points, reward_desc: '' })
      // On another phone.
      else if (today_signed) uiKit.toast(alreadySigned)
      else showRewardFailure(error, '签到失败', isKnown)
    }
    void showAccountChange()
  }

  const isSigning = ref(false)
  async function performSignin() {
    if (isSigning.value) return
    isSigning.value = true
    // The page may have been open since yesterday.
    const isOld = status.value?.today_signed && statusDay !== today()
    if (isOld && !(await loadSignin())) uiKit.toast('加载失败，请重试')
    else if (status.value?.today_signed) uiKit.toast(alreadySigned)
    else await sign()
    isSigning.value = false
  }

  return { days, status, hasFailed, loadSignin, isSigning, performSignin }
}
