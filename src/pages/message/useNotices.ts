import { askRecord } from '@/service/askService'
import { usePagedList } from '@/ui/list/usePagedList'
import { asNumber, asText, rowsOf } from '@/utils/values'

/** What the tenant tells its users. The service sends all of it at once. */
export const useNotices = () =>
  usePagedList(async () => {
    const notices = rowsOf(await askRecord('Tenant.userNoticeList'))
    return {
      list: notices.map((notice) => ({
        id: asNumber(notice.id),
        title: asText(notice.title),
        content: asText(notice.content),
        time: asText(notice.published_at) || asText(notice.created_at),
      })),
    }
  }, Infinity)
