import type { Clip } from '@/media/upload/clips'
import { auditMedia } from '@/media/upload/service'
import { isSocialShareLink } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { handOffs } from '@/shell/pages/handoffs'
import { linkIn } from '@/studio/cards/copied'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { openPage } from '@/utils/page'
import { siteConfig } from '@/utils/site'

/** Videos of WeChat Channels can't be fetched by their links. */
const isChannelsLink = (link: string) =>
  /^https?:\/\/(channels\.weixin\.qq\.com|weixin\.qq\.com\/sph)([/?#]|$)/i.test(link)

/** The service looks at uploads by itself, and at what the big sites have published. */
async function passesAudit(link: string): Promise<boolean> {
  try {
    await auditMedia(link, undefined, 'Hotcopy.Url')
    return true
  } catch (error) {
    showFailure(error, '内容未通过审核，请更换视频')
    return false
  }
}

/** Has a popular video taken apart, shot by shot. The film itself is made on the workbench. */
export const hotcopy = defineStudio({
  form: {
    source: 'link' as 'link' | 'upload',
    link: '',
    clips: [] as Clip[],
    /** The analysis that runs, until the user begins anew. */
    task_id: '',
  },
  projects: ['hotcopy'],
  takes: {
    query(form, { task_id }) {
      const url = handOffs.take('$hotcopyUrl')
      if (url) Object.assign(form, { source: 'link', link: siteConfig.fullUrl(url) })
      if (task_id) openPage(`/pages/video/hotcopyWorkspace?task_id=${encodeURIComponent(task_id)}`)
    },
  },

  // What is in view counts.
  job({ source, link: message, clips: [clip] }, prices) {
    const isLink = source === 'link'
    const link = isLink ? linkIn(message) : ''
    return {
      price: prices.price(['hotcopy', 'action', 'generate'], 5, true),
      checks: [
        !(isLink ? message.trim() : clip) && '请上传视频或粘贴视频链接',
        hasPoints,
        isLink && !link && '请输入有效的视频链接',
        isChannelsLink(link) && '暂不支持视频号，请上传视频',
        isLink && !isSocialShareLink(link) && (() => passesAudit(link)),
      ],
      request: {
        method: 'Generate.SubmitHotcopy',
        body: { video_url: isLink ? link : clip?.url, target_duration: 0, _skip_media_precheck: true },
        needsId: true,
      },
      failed: '提交失败',
      success: {
        text: '拆解预计需要 1~2 分钟。完成后请在作品页查看分镜与参数，确认后再生成成片。',
        clears: ['link', 'clips', 'task_id'],
        cleared: '已清空，可继续复刻',
      },
      works: { nav: 'works' },
    }
  },
})
