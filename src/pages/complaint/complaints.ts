/*
 * Turns the service's complaint records into typed complaints and loads the user's own ones page
 * by page. Each row of a page goes through `readComplaint`, which converts the loose fields and
 * replaces the type's code by its whole entry in `complaintTypes`. The conversation view reads its
 * record through the same function, so a change there shows in both places.
 */
import { askRecord } from '@/service/askService'
import { usePagedList } from '@/ui/list/usePagedList'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'

/**
 * `code` is compared with the `type` of a record and must stay as the service sends it; the labels
 * are free to change. `firstWords` also looks for 'content_violation'.
 */
export interface ComplaintType {
  code: string
  label: string
  /** Its name in the list of one's own complaints, where that differs. */
  listLabel?: string
  description: string
  mark: string
  color: string
}

/** In the order in which they are offered. */
export const complaintTypes: ComplaintType[] = [
  {
    code: 'content_violation',
    label: '内容违规',
    description: '色情、暴力、侵权等违规内容举报',
    mark: '违',
    color: '#DC2626',
  },
  {
    code: 'duplicate_charge',
    label: '作品异常',
    listLabel: '重复扣款',
    description: '作品生成异常、失败等问题',
    mark: '异',
    color: '#F97316',
  },
  {
    code: 'member_not_arrived',
    label: '会员未到账',
    description: '支付成功但会员权益未生效',
    mark: '会',
    color: '#EAB308',
  },
  {
    code: 'device_conflict',
    label: '账号问题',
    listLabel: '设备冲突',
    description: '账号绑定、换绑、登录异常等问题',
    mark: '账',
    color: '#3B82F6',
  },
  {
    code: 'feature_unavailable',
    label: '功能异常',
    description: '功能异常，部分功能无法使用',
    mark: '功',
    color: '#8B5CF6',
  },
  {
    code: 'invoice_issue',
    label: '发票问题',
    description: '发票开具、申请相关问题',
    mark: '票',
    color: '#10B981',
  },
  { code: 'other', label: '其他问题', description: '其他需要反馈的问题', mark: '?', color: '#6B7280' },
]
/**
 * Stands in for a code that is not in the list, so 'other' has to remain the last entry.
 */
const otherType = complaintTypes.at(-1)!

export interface Complaint {
  id: number
  type: ComplaintType
  /**
   * 3 means finished: `readConversation` then adds the closing line.
   */
  status: number
  statusText: string
  description: string
  /** Shortened for lists. */
  preview: string
  images: string[]
  unread: number
  createdAt: string
  repliedAt: string
  processedAt: string
}

/**
 * The images come as one text with commas: "a.jpg,,b.jpg" gives two entries. Splitting an empty
 * text gives one empty entry, which the filter drops, so a complaint without images has an empty
 * list.
 */
export function readComplaint(record: Fields): Complaint {
  const description = asText(record.description)
  return {
    id: asNumber(record.id),
    type: complaintTypes.find(({ code }) => code === record.type) ?? otherType,
    status: asNumber(record.status),
    statusText: asText(record.status_text),
    description,
    preview: asText(record.description_preview) || description,
    images: asText(record.images).split(',').filter(Boolean),
    unread: asNumber(record.unread_count),
    createdAt: asText(record.created_at_format),
    repliedAt: asText(record.last_reply_at_format),
    processedAt: asText(record.processed_at_format),
  }
}

/**
 * Goes both to the service and to the paged list, which have to agree on how long a full page is.
 */
const perPage = 20

/** The user's own complaints, the newest first. */
export const useComplaints = () =>
  usePagedList(async (page) => {
    const answer = await askRecord('Complaint.MyList', { page, page_size: perPage })
    return { list: rowsOf(answer).map(readComplaint), total: asNumber(answer.total) }
  }, perPage)
