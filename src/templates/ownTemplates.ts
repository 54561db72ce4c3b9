import { askRecord } from '@/service/askService'
import { isVideoUrl, resizedUrl, stillUrl } from '@/utils/mediaUrl'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'

/** The address without what another page has asked the object store to make of it. */
const plain = (url: string) => (url.includes('x-oss-process') ? url.split('?', 1)[0]! : url)

/** The picture that stands for one of the user's own templates; an empty text when there is none. */
export function ownTemplateCover({ image_url, video_cover, first_frame_url, video_url }: Fields): string {
  const picture = [image_url, video_cover, first_frame_url].map(asText).find(Boolean)
  return picture && !isVideoUrl(picture)
    ? resizedUrl(plain(picture), 400)
    : stillUrl(picture || asText(video_url))
}

/** By the state of the review. Any other one is still open. */
const looks: Record<number, string> = { 1: 'ok', 2: 'bad' }

export function readOwnTemplate(row: unknown) {
  const record = asRecord(row)
  return {
    id: asNumber(record.id),
    title: asText(record.title),
    cover: ownTemplateCover(record),
    isVideo: Boolean(record.video_url),
    uses: asNumber(record.use_count),
    income: asNumber(record.total_income),
    review: asText(record.audit_text) || '待审核',
    look: looks[asNumber(record.audit_status)] ?? 'warn',
    /** As the service has it, for the form that changes it. */
    record,
  }
}
/** The newest of the user's own, and how many there are. */
export async function loadOwnTemplates() {
  const { list, total } = await askRecord('TemplateLevel.getMyTemplates', { page: 1, per_page: 50 })
  const templates = rowsOf(list).map(readOwnTemplate)
  return { templates, count: asNumber(total) || templates.length }
}

export type OwnTemplate = ReturnType<typeof readOwnTemplate>
