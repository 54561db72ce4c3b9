import { onUnmounted, reactive, toRefs, watch } from 'vue'
import { onPageLoad } from '@/shell/pages/hooks'
import { useKeptForm } from '@/ui/form/useKeptForm'
import { localStore } from '@/utils/localStore'

const key = 'LOGIN_PHONE'
const hour = 3600

/**
 * What a login asks for, without passwords. It is there again if the phone drops the page while the user reads the code,
 * and the number also if it ends the app. Whoever leaves the page takes the number along.
 */
export function usePhoneForm() {
  const form = reactive({ phone: localStore.get<string>(key) ?? '', smsCode: '', email: '', agreed: false })
  onPageLoad(useKeptForm(form).restore)
  watch(
    () => form.phone,
    (phone) => localStore.set(key, phone, hour),
  )
  onUnmounted(() => localStore.remove(key))
  return toRefs(form)
}
