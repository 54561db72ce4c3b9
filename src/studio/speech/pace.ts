export interface PaceLabels {
  speed: (value: number) => string
  volume: (value: number) => string
}

/** The word of the first step that a value does not exceed. */
const stepOf = (steps: Record<number, string>, above: string) => (value: number) =>
  Object.entries(steps).find(([most]) => value <= Number(most))?.[1] ?? above

/** Words for the pace of a digital human. */
export const voiceLabels: PaceLabels = {
  speed: stepOf({ 60: '慢速', 80: '0.8x', 100: '标准', 130: '快速' }, '极速'),
  volume: stepOf({ 25: '轻声', 50: '标准', 75: '响亮' }, '最大'),
}

/** For a sound without a picture they are called like the choices themselves. */
export const dubbingLabels: PaceLabels = {
  speed: stepOf({ 60: '0.6x', 80: '0.8x', 100: '标准', 130: '1.3x' }, '1.6x'),
  volume: stepOf({ 20: '轻', 50: '标准', 80: '大' }, '满'),
}
