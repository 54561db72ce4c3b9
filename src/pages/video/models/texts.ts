import type { Polish } from '@/studio/cards/polish'

/** How all video studios have their prompts written better. */
export const polish: Polish = {
  label: '提示词优化',
  instruction: '请帮我优化下面的视频提示词，让它更专业、更适合AI视频生成：\n\n',
}

export const submitted = '您的视频任务已提交，预计需要几分钟完成。是否前往作品页查看进度？'

/** The beginnings of ready prompts, as examples in an empty field. */
export const beginnings = (prompts: readonly { prompt: string }[]) =>
  prompts.map(({ prompt }) => `${prompt.split('，', 2).join('，')}...`)
