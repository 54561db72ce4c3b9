import { handOffs } from '@/shell/pages/handoffs'
import { isStored } from '@/utils/mediaUrl'
import { openPage } from '@/utils/page'
import { asNumber, asRecord, rowsOf } from '@/utils/values'
import { ideaOf } from './film'
import { downloadUrl, firstText, isAllroundWork, paramsOf, type WorkItem } from './records'

/** Its shots, or as many as were planned, at five seconds each. */
function secondsOf({ shots, plan_total }: WorkItem): number {
  const filmed = rowsOf(shots).reduce((total, { seconds }) => total + (asNumber(seconds) || 5), 0)
  return filmed || 5 * asNumber(plan_total)
}

/**
 * A film as somebody else may begin with it: without photos of people, and the film itself stands in for a video that its
 * author had uploaded.
 */
export function filmForOthers(work: WorkItem): WorkItem {
  const isUploaded = isStored(firstText(paramsOf(work), 'video_url'))
  return {
    ...work,
    film_image_roles: { ...asRecord(work.film_image_roles), role: [] },
    request_params: isUploaded ? { video_url: downloadUrl(work) } : work.request_params,
  }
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
