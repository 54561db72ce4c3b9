import { reactive, toRefs } from 'vue'
import { onPageLoad } from '@/shell/pages/hooks'
import { useKeptForm } from '@/ui/form/useKeptForm'

/** What a login by phone asks for. It is there again if the phone drops the page while the user reads the code. */
export function usePhoneForm() {
  const form = reactive({ phone: '', smsCode: '', agreed: false })
  onPageLoad(useKeptForm(form).restore)
  return toRefs(form)
}
