import { subtitleColors } from '@/studio/subtitles/subtitles'

/** Under these names the phone remembers them from one visit to the next. */
export interface Subtitles {
  enabled: boolean
  /** Stays chosen while there are none. */
  color: string
}

export const subtitleMemory = {
  key: 'digital_human_pro_subtitle_pref_v1',
  fields: { enabled: [true, false], color: subtitleColors.map(({ value }) => value) },
}

export const subtitleFields = ({ enabled, color }: Subtitles) => ({
  subtitle_enabled: enabled ? 1 : 0,
  subtitle_color: enabled ? color : '',
})
