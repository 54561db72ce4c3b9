import type { PickerOption } from '@/shell/events'

export type MediaKind = 'image' | 'video' | 'any'

const assets: PickerOption = { key: 'asset', label: '从素材库选择', hint: '存在素材库里的图片和视频' }

/** Where the user can take media from, by what a field takes. */
export const sources: Record<MediaKind, PickerOption[]> = {
  image: [{ key: 'image', label: '从相册选择' }, assets],
  video: [{ key: 'video', label: '从相册选视频' }, assets],
  any: [{ key: 'image', label: '从相册选图片' }, { key: 'video', label: '从相册选视频' }, assets],
}
