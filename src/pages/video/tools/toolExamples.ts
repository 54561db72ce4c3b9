import { loadTenantSetting } from '@/service/tenant/tenantSetting'
import type { Example } from '@/studio/cards/examples'
import { isVideoUrl } from '@/utils/mediaUrl'
import { asText, type Fields } from '@/utils/values'

/** What the tenant shows cannot be had now: the tool works without it. */
const settingOf = (key: string) => loadTenantSetting(key).catch((): Fields => ({}))

/** The same scene with subtitles and without: a video where there is one, else a picture. */
function subtitlePair(media: Fields): Example[] {
  const sideOf = (side: string) => {
    const [video, picture] = [media[`${side}_video`], media[`${side}_subtitle`]].map(asText)
    return isVideoUrl(video!) ? { src: video!, poster: picture } : { src: video! || picture! }
  }
  const [before, after] = [sideOf('with'), sideOf('without')]
  return [
    { ...before, label: isVideoUrl(before.src) ? '原视频（含字幕）' : '原图（含字幕）' },
    { ...after, label: '处理后（无字幕）', isResult: true },
  ].filter(({ src }) => src)
}

export const loadSubtitlePictures = async () => subtitlePair(await settingOf('remove_image_subtitle_images'))

/** Without a video, the pictures of the other tool stand in. */
export async function loadSubtitleVideos() {
  const media = await settingOf('remove_subtitle_videos')
  if ([media.with_video, media.without_video].map(asText).some(isVideoUrl)) return subtitlePair(media)
  const { with_subtitle, without_subtitle } = await settingOf('remove_image_subtitle_images')
  return subtitlePair({
    ...media,
    with_subtitle: media.with_subtitle || with_subtitle,
    without_subtitle: media.without_subtitle || without_subtitle,
  })
}

export async function loadUpscaleDemo(): Promise<Example[]> {
  const { video, after_video, before_video } = await settingOf('video_upscale_demo')
  const src = [video, after_video, before_video].map(asText).find(Boolean)
  return src ? [{ src }] : []
}
