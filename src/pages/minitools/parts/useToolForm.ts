import { reactive } from 'vue'
import { onPageLoad, usePage } from '@/shell/pages/hooks'
import { useKeptForm } from '@/ui/form/useKeptForm'

/** What the user has typed in a tool. It is there again after a reload, and at the next visit. */
export function useToolForm<Form extends object>(first: Form): Form {
  const form = reactive(first) as Form
  const kept = useKeptForm(form, usePage().route)
  onPageLoad(() => void (kept.restore() || kept.takeUp()))
  return form
}
