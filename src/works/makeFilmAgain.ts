import { handOffs } from '@/shell/pages/handoffs'
import { openPage } from '@/utils/page'
import { asNumber, rowsOf } from '@/utils/values'
import { ideaOf } from './film'
import { firstText, isAllroundWork, paramsOf, type WorkItem } from './records'

/** Its shots, or as many as were planned, at five seconds each. */
function secondsOf({ shots, plan_total }: WorkItem): number {
  const filmed = rowsOf(shots).reduce((total, { seconds }) => total + (asNumber(seconds) || 5), 0)
  return filmed || 5 * asNumber(plan_total)
}

/**
 * Begins a new film with what this one was made from: the video that it copies, or its idea, pictures, facts and length.
 * The last three stand in the task alone, not in the list of works.
 */
export function makeFilmAgain(work: WorkItem) {
  if (isAllroundWork(work)) {
    const { film_image_roles: slots, film_facts: facts } = work
    const route = '/pages/video/allround'
    handOffs.write('$remakeData', { prompt: ideaOf(work), slots, facts, duration: secondsOf(work) }, route)
    openPage(route)
  } else {
    const route = '/pages/video/hotcopy'
    handOffs.write('$hotcopyUrl', firstText(paramsOf(work), 'video_url'), route)
    openPage(route)
  }
}
