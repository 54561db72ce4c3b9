import { reactive, ref } from 'vue'
import { choices } from '@/ui/form/choices'
import { asNumber, asRecord } from '@/utils/values'

/** What both workbenches offer for a film. */
export const resolutions = { '480P': '省积分', '720P': '推荐', '1080P': '高清' } as const
export type Resolution = keyof typeof resolutions
const usualRate = 6

/** Points for a second of a copied film. */
export const copyRates: Record<string, number> = { '480P': 3, '720P': usualRate, '1080P': 12 }
/** Those of a film of one's own: ours until the service has told its own, then the same on all pages. */
export const filmRates: Record<string, number> = reactive({ ...copyRates })

/** Points for a new storyboard; undefined until the service has told them. */
export const planPoints = ref<number>()

/** Takes what the service charges. */
export function applyWorkPrice(answer: unknown) {
  const { unit_points, plan_points } = asRecord(answer)
  for (const key of Object.keys(filmRates)) {
    const rate = asNumber(asRecord(unit_points)[key])
    if (rate > 0) filmRates[key] = rate
  }
  if (asNumber(plan_points) > 0) planPoints.value = asNumber(plan_points)
}

export const resolutionChoices = (rates: Record<string, number>) =>
  Object.entries(resolutions).map(([value, note]) => ({
    value,
    label: value,
    note,
    price: `${rates[value] ?? usualRate} 积分/秒`,
  }))

/** One length and one price: those that are shown, tested and ordered. */
export const secondsOf = (shot: { seconds?: unknown }) => asNumber(shot.seconds) || 5
export const filmSeconds = (shots: readonly { seconds?: unknown }[]) =>
  shots.reduce((total, shot) => total + secondsOf(shot), 0)
export const filmPrice = (
  shots: readonly { seconds?: unknown }[],
  resolution: string,
  rates: Record<string, number>,
) => Math.ceil(filmSeconds(shots) * (rates[resolution] || usualRate))

const aspects = (wide: string, adaptive: string) => [
  { value: '9:16', label: '竖屏', note: '抖音/快手' },
  { value: '16:9', label: '横屏', note: 'B站/YouTube' },
  { value: '1:1', label: '方形', note: '朋友圈' },
  { value: '3:4', label: '3:4', note: '小红书' },
  { value: '4:3', label: '4:3', note: wide },
  { value: 'adaptive', label: '自适应', note: adaptive },
]
export const copyAspects = aspects('传统横屏', '跟随素材')
export const filmAspects = aspects('传统视频', '统一竖屏')

const voiceNames = {
  longxiaochun_v2: '女声 · 知性',
  longwan_v2: '女声 · 温柔',
  longshuo_v2: '男声 · 干练',
  longcheng_v2: '男声 · 青年',
  longwangwang: '少年音',
}
export const voices = choices(
  Object.keys(voiceNames) as (keyof typeof voiceNames)[],
  (voice) => voiceNames[voice],
)

/** A tone that the analysis of a video names, and how the picker explains it. */
export const copyTones = [
  { value: '', label: '不指定', note: '自然表达' },
  { value: '热情', label: '热情', note: '高能量带货' },
  { value: '温柔', label: '温柔', note: '轻声细语' },
  { value: '激动', label: '激动', note: '惊喜爆点' },
  { value: '淡定', label: '淡定', note: '冷静讲解' },
  { value: '搞笑', label: '搞笑', note: '夸张吐槽' },
  { value: '专业', label: '专业', note: '权威测评' },
  { value: '亲切', label: '亲切', note: '像朋友聊天' },
]
export const filmTones = choices([
  '专业，权威测评',
  '亲切，生活化',
  '热情，带货',
  '温柔，治愈',
  '幽默，搞笑',
  '沉稳，讲解',
])

/** "1 分 15 秒". */
export function formatFilmDuration(seconds: number): string {
  const whole = Math.round(seconds) || 0
  const [minutes, rest] = [Math.floor(whole / 60), whole % 60]
  return [minutes && `${minutes} ${rest ? '分' : '分钟'}`, (rest || !minutes) && `${rest} 秒`]
    .filter(Boolean)
    .join(' ')
}
/** "01:15". */
export function formatClock(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds) || 0)
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, '0')).join(':')
}
