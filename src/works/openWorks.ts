import { handOffs } from '@/shell/pages/handoffs'
import { storage } from '@/shell/storage'
import { openPage, pageNav } from '@/utils/page'
import { asText } from '@/utils/values'

const worksPage = '/pages/works/index'

/** What the works tab is to show. */
export interface WorksTarget {
  /** The kind of works to show, such as "image"; "works" shows all videos. */
  nav: string
  /** A list within that kind. */
  tab?: string
  /** Loads the list anew, because something was just submitted. */
  refresh?: boolean
  /** A page of their own, in place of the works tab. */
  page?: string
}

/**
 * Says what the works tab shows when the user gets there next. Each value goes two ways: the slot for now, the stored
 * key for after a reload.
 */
export function noteWorks({ nav, tab = '', refresh = false }: WorksTarget) {
  handOffs.write('$worksTab', tab, worksPage)
  if (tab) storage.set('worksTab', tab)
  else storage.remove('worksTab')
  handOffs.write('$worksNav', nav, worksPage)
  storage.set('worksNav', nav)
  if (refresh) {
    handOffs.write('$forceRefreshWorks', true, worksPage)
    storage.set('forceRefreshWorks', true)
  }
}

export function openWorks(target: WorksTarget) {
  if (target.page) return openPage(target.page)
  noteWorks(target)
  pageNav.switch(worksPage)
}

/** What the last of these left for the works tab, which calls this on every show. */
export function takeWorksHandOff(): { name: string; refresh: boolean } {
  const refresh = Boolean(handOffs.take('$forceRefreshWorks') ?? storage.get('forceRefreshWorks'))
  const stored = [storage.get('worksTab'), storage.get('worksNav')]
  const [tab, nav] = [handOffs.take('$worksTab'), handOffs.take('$worksNav')]
  for (const key of ['forceRefreshWorks', 'worksTab', 'worksNav']) storage.remove(key)

  // An empty tab in the slot was meant: it hides one that an older visit left in the storage.
  const name = asText(tab ?? stored[0]) || asText(nav || stored[1])
  // A mere link to the works shows them as the user left them.
  return { name: name === 'works' && !tab && !refresh ? '' : name, refresh }
}
