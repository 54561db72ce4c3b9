/** Something that can be made. An empty text: no page, tab or name there. */
interface Project {
  /** Makes its works again. */
  page: string
  /** The tab of the works that shows them. */
  tab: '' | 'works' | 'digital_human' | 'drama' | 'image' | 'music'
  /** Shows only these works in the tab. */
  chip?: string
  /** Its name on the cards of the works. */
  card: string
  /** Its name on the page of an own work. */
  own: string
  /** Its name in the bills. */
  bill: string
}

/** By the code that a job's record carries as its project, or as its model. The chips stand in this order. */
// prettier-ignore
export const projects = {
  // Videos
  comic: { page: '/pages/video/comic', tab: 'works', chip: '漫画推文', card: '漫画推文', own: '漫画推文', bill: '漫画推文' },
  aimodel: { page: '/pages/video/kelingMix', tab: 'works', chip: '带货视频', card: 'AI 模特', own: '', bill: '模型拼装' },
  aivideo: { page: '/pages/video/veo', tab: 'works', chip: '瞬影成片', card: '', own: '', bill: '瞬影成片' },
  jimeng: { page: '/pages/video/jimeng', tab: 'works', chip: '即梦视频', card: '即梦', own: '即梦', bill: '即梦视频' },
  kling: { page: '/pages/video/kling', tab: 'works', chip: '可灵Kling', card: '可灵Kling', own: '可灵Kling', bill: '可灵Kling' },
  sora2: { page: '/pages/video/sora', tab: 'works', chip: '幻影创作', card: '幻影创作', own: 'Sora视频', bill: '幻影创作' },
  wanxiang: { page: '/pages/video/wanxiang', tab: 'works', chip: '万相视频', card: '万相视频', own: '万相视频', bill: '万象视频' },
  video_edit: { page: '/pages/video/videoEdit', tab: 'works', chip: '视频编辑', card: '', own: '视频编辑', bill: '视频编辑' },
  remove_subtitle: { page: '/pages/video/removeSubtitle', tab: 'works', chip: '去除字幕', card: '视频去字幕', own: '', bill: '视频去字幕' },
  hotcopy: { page: '/pages/video/hotcopy', tab: 'works', chip: '爆款复刻', card: '爆款复刻', own: '爆款复刻', bill: '爆款复刻' },
  hotcopy_work: { page: '/pages/video/allround', tab: 'works', chip: '全能创作', card: '全能创作', own: '', bill: '全能创作' },
  happyhorse: { page: '/pages/video/happyhorse', tab: 'works', chip: 'happyhorse', card: 'happyhorse', own: 'happyhorse', bill: 'HappyHorse视频' },
  pixverse_upscale: { page: '/pages/video/upscale', tab: 'works', chip: '视频超清', card: '视频超清', own: '', bill: '爱诗视频超清' },
  pixverse_motion: { page: '/pages/video/motion-control', tab: 'works', chip: '动作模仿', card: '动作模仿', own: '', bill: '爱诗动作模仿' },
  pixverse_r2v: { page: '/pages/video/reference-video', tab: 'works', chip: '爱诗视频', card: '爱诗视频', own: '', bill: '爱诗视频' },
  hailuo_video: { page: '/pages/video/hailuo', tab: 'works', chip: '海螺视频', card: '海螺视频', own: '', bill: '海螺视频' },
  grok: { page: '/pages/video/grok', tab: 'works', card: '', own: '带货视频', bill: '带货视频' },
  veo: { page: '/pages/video/veo', tab: 'works', card: '', own: 'Veo视频', bill: '瞬影成片' },
  kling_official: { page: '/pages/video/kling', tab: 'works', card: '', own: '', bill: '可灵官方视频' },
  sora: { page: '/pages/video/sora', tab: 'works', card: '', own: '', bill: '幻影创作' },
  wanxiang3: { page: '/pages/video/wanxiang', tab: 'works', card: '', own: '', bill: '万象3.0视频' },
  video_redraw: { page: '/pages/video/redraw', tab: 'works', card: '', own: '', bill: '视频重绘' },
  short_story: { page: '/pages/video/shortStory', tab: 'works', card: '', own: '', bill: '' },
  agent_workflow: { page: '/pages/agent/product-video', tab: 'works', card: '', own: '', bill: '' },
  marketing_master: { page: '/pages/agent/marketing-master', tab: 'works', card: '', own: '', bill: '营销大师' },
  // Digital humans
  digital_human: { page: '/pages/dh/digital-human-clone', tab: 'digital_human', card: '', own: '数字人', bill: '数字人视频生成' },
  avatar_digital_human: { page: '/pages/dh/avatar-digital-human', tab: 'digital_human', card: '照片数字人', own: '数字人', bill: '照片数字人' },
  video_digital_human: { page: '/pages/dh/digital-human-clone', tab: 'digital_human', card: '', own: '', bill: '' },
  digital_human_pro: { page: '/pages/dh/digital-human-pro', tab: 'digital_human', card: '', own: '', bill: 'AI数字人Pro' },
  liveportrait: { page: '/pages/dh/digital-human-pro', tab: 'digital_human', card: '', own: '', bill: '灵动人像' },
  animateanyone: { page: '/pages/dh/animate-anyone', tab: 'digital_human', card: '', own: '', bill: '照片跳舞' },
  animateanyone_video: { page: '/pages/dh/animate-anyone', tab: 'digital_human', card: '照片跳舞', own: '', bill: '照片跳舞' },
  // Dramas
  drama: { page: '/pages/drama/drama/index', tab: 'drama', card: 'AI短剧', own: '', bill: '' },
  // Pictures
  gpt_image: { page: '/pages/image/gpt-image', tab: 'image', chip: '文字生图', card: '文字生图', own: 'GPT图片', bill: 'GPT图片' },
  banana: { page: '/pages/image/banana', tab: 'image', chip: '生图改图', card: '生图改图', own: 'Banana图片', bill: '生图改图' },
  wanxiang_image: { page: '/pages/video/wanxiang', tab: 'image', chip: '万相图片', card: '', own: '', bill: '文生图片' },
  seedream_image: { page: '/pages/image/seedream', tab: 'image', chip: '即梦生图', card: '', own: '', bill: '即梦生图' },
  design: { page: '/pages/image/design', tab: 'image', chip: '装修设计', card: '装修设计', own: '设计图片', bill: '装修设计' },
  imitate: { page: '/pages/image/imitate', tab: 'image', chip: '一键仿图', card: '一键仿图', own: 'AI仿图', bill: '一键仿图' },
  inpaint: { page: '/pages/image/inpaint', tab: 'image', chip: '局部编辑', card: '局部编辑', own: '局部重绘', bill: '局部编辑' },
  handhold: { page: '/pages/image/handhold', tab: 'image', chip: '手持产品', card: '手持产品', own: '手持产品', bill: '手持产品' },
  tryon: { page: '/pages/image/tryon', tab: 'image', chip: '一键换装', card: '一键换装', own: 'AI试穿', bill: '一键换装' },
  video_sales: { page: '/pages/video/video-sales', tab: 'image', chip: '口播带货', card: '口播带货', own: '视频卖货', bill: '口播带货' },
  product_note: { page: '/pages/video/product-note', tab: 'image', chip: '电商笔记', card: '电商笔记', own: '电商笔记', bill: '电商笔记' },
  remove_image_subtitle: { page: '/pages/video/removeImageSubtitle', tab: 'image', card: '图片去字幕', own: '', bill: '图片去字幕' },
  medical_process: { page: '/pages/video/medical-process', tab: 'image', card: '医美过程图', own: '', bill: '医美过程图' },
  slim_process: { page: '/pages/video/slim-process', tab: 'image', card: '瘦身过程图', own: '', bill: '瘦身过程图' },
  ai_photo: { page: '/pages/ai-photo/index', tab: 'image', card: '', own: '', bill: '' },
  kling_official_image: { page: '/pages/video/kling', tab: 'image', card: '', own: '', bill: '可灵官方图片' },
  wanx_image: { page: '', tab: 'image', card: '', own: '', bill: '文生图片' },
  upstream: { page: '/pages/upstream/create', tab: 'image', card: '', own: '', bill: '更多模型' },
  // Songs
  music: { page: '/pages/music/index', tab: 'music', card: '音乐', own: 'AI音乐', bill: 'AI音乐生成' },
  // Told in place of a project, or without a list of the works
  seedance: { page: '/pages/video/jimeng', tab: '', card: '即梦', own: '即梦', bill: '' },
  keling: { page: '/pages/video/kling', tab: '', card: '', own: '', bill: '' },
  kling_mix: { page: '/pages/video/kelingMix', tab: '', card: 'AI 模特', own: '', bill: '' },
  'kling-mix': { page: '/pages/video/kelingMix', tab: '', card: 'AI 模特', own: '', bill: '' },
  kelingmix: { page: '/pages/video/kelingMix', tab: '', card: '', own: '', bill: '' },
  hotcopy_film: { page: '/pages/video/hotcopy', tab: '', card: '', own: '', bill: '全能创作' },
  allround: { page: '/pages/video/allround', tab: '', card: '', own: '', bill: '' },
  ai_subtitle: { page: '/pages/video/videoEdit', tab: '', card: 'AI字幕编辑', own: '', bill: '' },
  ai_filter: { page: '/pages/video/videoEdit', tab: '', card: 'AI滤镜编辑', own: '', bill: '' },
  ai_bgm: { page: '/pages/video/videoEdit', tab: '', card: 'AI配乐编辑', own: '', bill: '' },
  ai_smart_edit: { page: '/pages/video/videoEdit', tab: '', card: 'AI智能剪辑', own: '', bill: '' },
  redraw: { page: '/pages/video/redraw', tab: '', card: '', own: '', bill: '' },
  mix: { page: '/pages/video/comic', tab: '', card: '混剪推文', own: '', bill: '' },
  seedream: { page: '/pages/image/seedream', tab: '', card: '', own: '', bill: '即梦生图' },
  certificate_photo: { page: '/pages/certificate-photo/index', tab: '', card: '', own: '证件照', bill: '' },
  article_image: { page: '/pages/article/index', tab: '', card: '', own: '', bill: '文章配图' },
  aliyun_videoretalk: { page: '/pages/dh/digital-human-clone', tab: '', card: '数字人口播', own: '数字人', bill: '' },
  niwaai_vpro: { page: '/pages/dh/digital-human-pro', tab: '', card: 'AI数字人Pro', own: '', bill: '' },
  niwaai_xpro: { page: '/pages/dh/digital-human-pro', tab: '', card: '全驱动数字人', own: '', bill: '' },
  liveportrait_video: { page: '/pages/dh/digital-human-pro', tab: '', card: '灵动人像', own: 'LivePortrait', bill: '灵动人像' },
  animate_anyone: { page: '/pages/dh/animate-anyone', tab: '', card: '', own: 'AnimateAnyone', bill: '' },
  copywriting: { page: '/pages/copywriting/index', tab: '', card: '', own: '', bill: 'AI文案创作' },
} satisfies Record<string, Project>

/** With their codes. */
export const projectList: (Project & { code: string })[] = Object.entries(projects).map(
  ([code, project]) => ({ code, ...project }),
)

/** What each of them is called in one place. */
export const projectNames = (place: 'card' | 'own' | 'bill') =>
  projectList.flatMap(({ code, [place]: name }) => (name ? [[code, name] as const] : []))
