import { reactive } from 'vue'
import { onPageLoad } from '@/shell/pages/hooks'
import { useKeptForm } from '@/ui/form/useKeptForm'

/** What the user has typed and got in a tool. It is there again when the phone has reloaded the page. */
export function useToolForm<Form extends object>(first: Form): Form {
  const form = reactive(first) as Form
  onPageLoad(useKeptForm(form).restore)
  return form
}
