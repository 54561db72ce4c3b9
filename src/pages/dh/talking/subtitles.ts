/** The colours that subtitles can have. */
export const subtitleColors = [
  { value: '#FFFFFF', name: '白色' },
  { value: '#FFFF00', name: '黄色' },
  { value: '#00FF00', name: '绿色' },
  { value: '#00FFFF', name: '青色' },
  { value: '#FF69B4', name: '粉色' },
  { value: '#FFA500', name: '橙色' },
  { value: '#87CEEB', name: '天蓝' },
]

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
