/** What the list shows: a main tab, and within it all works ("") or one kind. */
export interface WorksView {
  nav: string
  kind: string
}

interface KindChip {
  name: string
  value: string
}

interface MainTab {
  value: string
  title: string
  /** Chips to choose from; the first four stand in the row. */
  chips: KindChip[]
  /** Projects that stand here without a chip. */
  others?: string[]
}

const chips = (names: Record<string, string>): KindChip[] => [
  { name: '全部', value: '' },
  ...Object.entries(names).map(([value, name]) => ({ name, value })),
]

export const mainTabs: MainTab[] = [
  {
    value: 'works',
    title: '视频',
    chips: chips({
      comic: '漫画推文',
      aimodel: '带货视频',
      aivideo: '瞬影成片',
      jimeng: '即梦视频',
      kling: '可灵Kling',
      sora2: '幻影创作',
      wanxiang: '万相视频',
      video_edit: '视频编辑',
      remove_subtitle: '去除字幕',
      hotcopy: '爆款复刻',
      hotcopy_work: '全能创作',
      happyhorse: 'happyhorse',
      pixverse_upscale: '视频超清',
      pixverse_motion: '动作模仿',
      pixverse_r2v: '爱诗视频',
      hailuo_video: '海螺视频',
    }),
  },
  {
    value: 'digital_human',
    title: '分身',
    chips: [],
    others: ['video_digital_human', 'animateanyone_video'],
  },
  { value: 'drama', title: '短剧', chips: [] },
  {
    value: 'image',
    title: '图文',
    chips: chips({
      gpt_image: '文字生图',
      banana: '生图改图',
      wanxiang_image: '万相图片',
      seedream_image: '即梦生图',
      design: '装修设计',
      imitate: '一键仿图',
      inpaint: '局部编辑',
      handhold: '手持产品',
      tryon: '一键换装',
      video_sales: '口播带货',
      product_note: '电商笔记',
    }),
    others: ['remove_image_subtitle', 'ai_photo', 'kling_official_image', 'wanx_image', 'upstream'],
  },
  { value: 'music', title: '音乐', chips: [] },
]

export const tabOf = ({ nav }: WorksView) => mainTabs.find(({ value }) => value === nav) ?? mainTabs[0]!

/** The tab that names this project. */
export const tabWith = (project: string) =>
  mainTabs.find(
    ({ chips, others }) => chips.some(({ value }) => value === project) || others?.includes(project),
  )

/** Other pages name a main tab or a kind. Kinds that no tab offers are videos. */
export function viewOf(name: string): WorksView {
  if (mainTabs.some(({ value }) => value === name)) return { nav: name, kind: '' }
  return { nav: tabWith(name)?.value ?? 'works', kind: name }
}
