import { openPage } from '@/utils/page'
import { asText } from '@/utils/values'

interface Complaint {
  workId: unknown
  model: string
  /** The service itself withholds the work. */
  isBlocked?: boolean
}

/** Opens the form for a complaint; without a work, about anything. */
export function openComplaint({ workId, model, isBlocked }: Complaint = { workId: '', model: '' }) {
  const params = new URLSearchParams()
  if (asText(workId)) params.set('workId', asText(workId))
  if (model) params.set('model', model)
  if (isBlocked) params.set('blocked', '1')
  const query = params.toString()
  openPage(`/pages/complaint/index${query && `?${query}`}`)
}
