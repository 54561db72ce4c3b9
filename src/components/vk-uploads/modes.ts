import type { PickerOption } from '@/shell/events'

export interface UploadMode {
  title: string
  /** On the small tile behind the media that are there. */
  addTitle: string
  /** What the asset library shows; empty: everything. */
  assets: 'image' | 'video' | ''
  options: PickerOption[]
}

const assets: PickerOption = { key: 'asset', label: '从素材库选择', hint: '用过的素材都在这里' }

/** An upload field by what it takes. */
export const uploadModes = {
  images: {
    title: '添加图片',
    addTitle: '添加图片',
    assets: 'image',
    options: [{ key: 'image', label: '从相册选择' }, assets],
  },
  videos: {
    title: '添加视频',
    addTitle: '添加视频',
    assets: 'video',
    options: [{ key: 'video', label: '从相册选视频' }, assets],
  },
  both: {
    title: '添加图片/视频',
    addTitle: '添加素材',
    assets: '',
    options: [{ key: 'image', label: '从相册选图片' }, { key: 'video', label: '从相册选视频' }, assets],
  },
} satisfies Record<string, UploadMode>
