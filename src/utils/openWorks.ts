import { handOffs } from '@/shell/handoffs'
import { storage } from '@/shell/storage'
import { pageNav } from './page'

const worksPage = '/pages/works/index'

export interface WorksView {
  /** The kind of works to show, such as "image"; "works" shows all videos. */
  nav: string
  /** A list within that kind. */
  tab?: string
  /** Loads the list anew, because something was just submitted. */
  refresh?: boolean
}

/** Switches to the works tab. Each value goes two ways: the slot for now, the stored key for after a reload. */
export function openWorks({ nav, tab = '', refresh = false }: WorksView) {
  handOffs.write('$worksTab', tab, worksPage)
  if (tab) storage.set('worksTab', tab)
  else storage.remove('worksTab')
  storage.set('worksNav', nav)
  if (refresh) {
    handOffs.write('$forceRefreshWorks', true, worksPage)
    storage.set('forceRefreshWorks', true)
  }
  pageNav.switch(worksPage)
}
