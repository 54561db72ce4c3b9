/*
 * Fetches the models, scenes and actions of the catalogue with a single `Template.list` request
 * and turns their rows into `Asset` and `Action` values. The whole answer is kept as the one item
 * of a list, which is why `rows` and `tabs` look at item 0. Rows are converted anew at each call
 * of `assets` or `actions`, so the results follow the list after a reload.
 */
import { onUnmounted } from 'vue'
import { askRecord } from '@/service/askService'
import { events } from '@/shell/events'
import { usePagedList } from '@/ui/list/usePagedList'
import { siteConfig } from '@/utils/site'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'
import type { Action, Asset } from './fashionVideo'

type Kind = 'model' | 'scene' | 'action'

const readAsset = ({ id, name, image_url, category }: Fields): Asset => ({
  id: asNumber(id),
  name: asText(name),
  image: siteConfig.fullUrl(asText(image_url)),
  category: asText(category),
})
const readAction = (row: Fields): Action => ({
  ...readAsset(row),
  video: siteConfig.fullUrl(asText(row.video_url)),
  prompt: asText(row.prompt),
  seconds: Math.max(0, asNumber(row.duration)),
})

/** The service's own names for the tabs, or those of the entries. */
function tabsOf(categories: unknown, entries: Asset[]) {
  const named = rowsOf(categories).map(({ name }) => asText(name))
  // Without named tabs, entries of the categories "a", "a" and "" give the single tab "a".
  return named.length ? named : [...new Set(entries.map(({ category }) => category).filter(Boolean))]
}

/** The models, scenes and actions of the service. They come together. */
export function useCatalogue() {
  const list = usePagedList(async () => ({ list: [await askRecord('Template.list')] }), Infinity)
  void list.reload()
  // A login repeats only a load that has failed; a catalogue that is already there stays.
  onUnmounted(events.on('loginSuccess', () => void (list.hasFailed.value && list.reload())))

  const rows = (kind: Kind) => rowsOf(list.items.value[0]?.[kind])
  const tabs = (kind: Kind, entries: Asset[]) =>
    tabsOf(asRecord(list.items.value[0]?.categories)[kind], entries)
  return {
    state: list.state,
    reload: list.reload,
    assets: (kind: 'model' | 'scene') => rows(kind).map(readAsset),
    actions: () => rows('action').map(readAction),
    tabs,
  }
}
