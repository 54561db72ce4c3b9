import { loadPrices, type PriceList } from '@/points/points'
import { askRecord } from '@/service/askService'
import { asNumber, type Fields, rowsOf } from '@/utils/values'
import { isBlocked } from '@/works/failures'
import { normalizeWorkItem, toMusicWork } from '@/works/readWork'
import { firstText, paramsOf, readTask, type WorkItem } from '@/works/records'
import { statusText } from '@/works/states'

export async function loadSongs(page: number, page_size: number) {
  const { list, total } = await askRecord('Music.getHistory', { page, page_size })
  const songs = rowsOf(list).map((record, place) => {
    const task = readTask(record)
    toMusicWork(task)
    return normalizeWorkItem(task, place)
  })
  // Without a total there is one page.
  return { list: songs, total: asNumber(total) }
}

/** Points for one song. The tenant cannot make it free. */
export const songPrice = (prices: PriceList) => prices.price([songProject, 'action', 'generate'], 50)
export const songProject = 'suno_music'
/** Undefined when the service does not tell it. */
export async function loadSongPrice() {
  const prices = await loadPrices([songProject])
  return prices.isKnown ? songPrice(prices) : undefined
}

export const songState = (song: WorkItem) => (isBlocked(song) ? '已拦截' : statusText(song.status))

export const isPlayable = (song: WorkItem) =>
  song.status === 'success' && song.audio_url !== '' && !isBlocked(song)

/** A reviewer has not stopped it. */
export const canBeMadeAgain = ({ status, audit_status }: WorkItem) =>
  status === 'success' && audit_status !== 'manual_block'

/** The description or the words that it was made of. */
export const promptOf = (song: WorkItem) => song.prompt || firstText(paramsOf(song), 'prompt')

/** The same order once more. */
export function orderOf(song: WorkItem): Fields {
  const { title, tags, negative_tags = '', custom_mode, make_instrumental, model, gender } = song
  const order = { title, prompt: promptOf(song), tags, negative_tags, custom_mode, make_instrumental, model }
  // Not every maker knows voices.
  return gender ? { ...order, gender } : order
}
