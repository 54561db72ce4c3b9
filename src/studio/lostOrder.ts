import { visitStorage } from '@/shell/storage'
import type { StudioForm } from './studio'

/** The form of this page as it was ordered when the answer was lost: another order of it could be paid twice. */
export function lostOrder(form: StudioForm, route: string) {
  const key = `uncertain:${route}`
  return {
    isThis: () => visitStorage.get(key) === JSON.stringify(form),
    note: () => visitStorage.set(key, JSON.stringify(form)),
    forget: () => visitStorage.remove(key),
  }
}
