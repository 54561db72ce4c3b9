import { hasMedia, hasPoints, hasPrompt, passesModeration } from '@/components/vk-studio-frame/checks'
import { defineStudio } from '@/components/vk-studio-frame/studio'

/** As unlike the image studios as the frame allows: a quoted price, remembered options, copies in the background. */
export const videoStudio = defineStudio({
  title: '视频示例',
  form: { prompt: '', images: [] as string[], mode: 'text', seconds: 5, count: 1 },
  cards: ['options', 'media', 'prompt'],
  prompt: {
    title: '视频描述',
    placeholder: ['海底世界，阳光透过水面洒落...', '夕阳下的帆船缓缓驶过...'],
    undo: true,
  },
  media: [
    {
      field: 'images',
      title: '首帧图片',
      max: 1,
      hint: '上传图片作为视频的起始画面',
      when: ({ mode }) => mode === 'image',
    },
  ],
  options: [
    {
      field: 'mode',
      title: '生成模式',
      choices: [
        { value: 'text', label: '文生视频' },
        { value: 'image', label: '图生视频' },
      ],
    },
    {
      field: 'seconds',
      title: '视频时长',
      choices: [5, 10].map((value) => ({ value, label: `${value}秒` })),
    },
    { field: 'count', title: '生成数量', choices: [1, 3].map((value) => ({ value, label: `${value}个` })) },
  ],
  price: ({ seconds }) => seconds * 13,
  quote: {
    method: 'Video.GetPointsCost',
    body: ({ seconds, count }) => ({ model: 'demo-video', seconds, count }),
  },
  remembers: { key: 'demo_user_prefs', fields: ['mode', 'seconds', 'count', 'prompt'] },
  handOff: {
    fill(form, { prompt, image }) {
      if (prompt) form.prompt = prompt
      if (image) Object.assign(form, { images: [image], mode: 'image' })
    },
  },
  checks: [
    hasPrompt(),
    hasMedia('images', '请上传首帧图片', ({ mode }) => mode === 'image'),
    hasPoints,
    passesModeration(),
  ],
  submit: {
    method: 'Video.Create',
    loading: '任务创建中...',
    copies: 'background',
    offersRetry: true,
    body: ({ form, media, copyPrice }) => ({
      model: 'demo-video',
      prompt: form.prompt,
      images: JSON.stringify(media('images')),
      seconds: form.seconds,
      points_cost: copyPrice,
    }),
  },
  works: { nav: 'works' },
  result: { module_code: 'video_create', module_title: '视频示例', module_icon: '🎬', cost: true },
  credit: 'plansWhenEmpty',
})
