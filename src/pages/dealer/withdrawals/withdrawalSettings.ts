import { computed, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { refreshPublicConfig } from '@/service/tenant/publicConfig'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { useUserStore } from '@/service/user'
import { asNumber, type Fields } from '@/utils/values'

const usual = {
  /** Percent that is kept back. */
  withdrawal_fee: 0,
  /** Yuan, as is the maximum. */
  min_withdrawal: 0.01,
  max_withdrawal: 50_000,
  daily_withdrawal_limit: 3,
  require_real_name: 0,
  min_valid_orders: 0,
  commission_lock_days: 0,
  min_dealer_days: 0,
}
type Setting = keyof typeof usual

/** As the tenant has written them, since the pages show them so: numbers, or numbers as text. */
export type WithdrawalSettings = Record<Setting, number | string>

const isWritten = (value: unknown) => value !== undefined && value !== null && value !== ''

/**
 * The tenant's configuration comes before what the service has `told` since, and that before what is usual. A 0 says
 * nothing, except that there is no minimum.
 */
export function withdrawalSettings(config: Fields, told: Fields): WithdrawalSettings {
  const names = Object.keys(usual) as Setting[]
  const settings = Object.fromEntries(names.map((name) => [name, config[name] || told[name] || usual[name]]))
  if (isWritten(config.min_withdrawal)) settings.min_withdrawal = Number(config.min_withdrawal)
  return settings as WithdrawalSettings
}

/** The rules for withdrawals, and how many the user has made today. */
export function useWithdrawalSettings() {
  const user = useUserStore()
  const config = useWebConfigStore()
  const told = ref<Fields>({})
  const settings = computed(() => withdrawalSettings(config.WEBCONFIG ?? {}, told.value))
  const count = computed(() => asNumber(told.value.count))
  const isCounted = () => told.value.count !== undefined
  /** As the page shows them: "--" for what nobody has told yet. */
  const shown = computed(() => {
    const { min_withdrawal, daily_withdrawal_limit } = settings.value
    const isMinimumKnown = isCounted() || isWritten(config.WEBCONFIG?.min_withdrawal)
    return {
      minimum: isMinimumKnown ? `¥${min_withdrawal}` : '--',
      today: isCounted() ? `${count.value}/${daily_withdrawal_limit}` : '--',
    }
  })

  /** A visitor has made none. */
  async function readToday() {
    if (!user.hasLogin()) return
    const [today] = await Promise.all([askRecord('Dealer.GetTodayWithdrawalCount'), refreshPublicConfig()])
    told.value = { ...told.value, count: 0, ...today }
  }
  return { settings, count, isCounted, shown, readToday }
}
