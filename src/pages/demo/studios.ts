import { hasMedia, hasPoints, hasPrompt, passesModeration } from '@/components/vk-studio-frame/checks'
import { defineStudio } from '@/components/vk-studio-frame/studio'

/** Two studios as unlike each other as the frame allows. */
export const studios = {
  image: defineStudio({
    title: '图片示例',
    form: { prompt: '', images: [] as string[], aspect_ratio: '3:4', model: 'banana2', count: 1 },
    prompt: {
      title: '画面描述',
      placeholder: '主体、场景、光线、风格，想到什么写什么',
      warnFrom: 1800,
      polish: { label: '提示词优化', instruction: '请优化下面的图片描述：', done: 'AI优化完成' },
      quick: [
        {
          title: '美食摄影',
          prompt: '一碗热气腾腾的牛肉面，木质桌面，侧逆光，浅景深，美食杂志摄影风格，色彩浓郁，高清细节',
        },
        {
          title: '自然风光',
          prompt: '清晨的雪山湖泊，薄雾掠过水面，远处松林倒影，广角构图，柔和晨光，风光摄影风格，高清细节',
        },
      ],
    },
    media: [{ field: 'images', title: '参考图片', note: '可选，最多 3 张', max: 3 }],
    options: [
      {
        field: 'model',
        title: '选择模型',
        look: 'model',
        choices: [
          { value: 'banana2', label: '专业版', note: '质感真实，文字清晰' },
          { value: 'banana', label: '快速版', note: '约 20 秒出图' },
        ],
      },
      {
        field: 'aspect_ratio',
        title: '图片尺寸',
        look: 'ratio',
        choices: ['auto', '1:1', '3:4', '4:3', '9:16', '16:9'].map((value) => ({
          value,
          label: value === 'auto' ? '自动' : value,
        })),
      },
      {
        field: 'count',
        title: '生成数量',
        choices: [1, 2, 4].map((value) => ({ value, label: `${value} 张` })),
      },
    ],
    projects: ['banana'],
    price: ({ model }, prices) => prices.price(['banana', 'model', model], model === 'banana' ? 8 : 10),
    templates: {
      title: '创意特效',
      empty: '暂无创意特效，敬请期待',
      params: { project_code: 'banana', limit: 20 },
      done: '已填入模板内容',
      fill: (form, { input_image_url }) => {
        if (input_image_url) form.images = [input_image_url]
      },
    },
    checks: [hasPrompt('请先输入提示词'), passesModeration(), hasPoints],
    submit: {
      method: 'Video.Create',
      loading: '提交中...',
      copies: 'together',
      silent: true,
      body: ({ form, media }) => ({
        model: form.model,
        prompt: form.prompt,
        images: JSON.stringify(media('images')),
        aspect_ratio: form.aspect_ratio,
        type: 'image',
        project: 'banana',
      }),
    },
    works: { nav: 'image' },
    result: { module_code: 'image_gen', module_title: 'AI图片生成', module_icon: '🖼️' },
  }),

  video: defineStudio({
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
  }),
}
