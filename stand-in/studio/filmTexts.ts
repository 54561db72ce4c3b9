/*
 * Supplies the texts for a copied video's breakdown and for a storyboard's shots. A link picks an
 * entry of `videos`, its speech is cut into sentences that are dealt out to the pictures in order,
 * and the record goes as JSON into an answer with other words around it. A storyboard draws on one
 * fixed list of scenes, shifted by its version. Nothing is random or kept between calls, so equal
 * input gives equal texts.
 */
import { speechIn } from './links'

interface CopiedVideo {
  words: RegExp
  type: string
  style: string
  hook: string
  tone: string
  /** What is seen, how the camera moves, and the colours. */
  pictures: [summary: string, camera: string, color: string][]
}

/**
 * The first entry whose words match wins. The one with `/^/` matches every link, so it must stay
 * last, and thanks to it `analysisOf` always finds a video.
 */
const videos: CopiedVideo[] = [
  {
    words: /猫|cat/i,
    type: '萌宠日常',
    style: '暖调室内，浅景深，节奏轻快',
    hook: '一听见开罐头的声音，猫马上抬头',
    tone: '搞笑',
    pictures: [
      ['小猫趴在客厅的地毯上，眯着眼打盹', '固定机位，慢慢推近', '暖黄'],
      ['罐头拉环被拉开的特写，小猫猛地抬头看镜头', '快速推近', '暖黄，高对比'],
      ['小猫埋头吃罐头，胡须沾上汤汁', '微距，低机位', '暖黄'],
      ['小猫吃完转身走开，留下空碗', '跟拍，逐渐拉远', '奶油色'],
    ],
  },
  {
    words: /水墨|国风/,
    type: '国风意境',
    style: '水墨动画，大面积留白，节奏舒缓',
    hook: '一滴墨落进清水，晕成远山',
    tone: '淡定',
    pictures: [
      ['墨滴入水晕开，化成层叠的远山', '俯拍，缓慢拉远', '黑白，淡青'],
      ['一叶小舟从山水之间划过，红日升起', '平移跟拍', '淡青，一点朱红'],
      ['白衣剑客站在崖边的松树下，衣角被风吹起', '环绕半圈', '黑白'],
    ],
  },
  {
    words: /湖|雪山/,
    type: '风景旅拍',
    style: '清晨冷调，画面安静，慢节奏',
    hook: '凌晨五点，整座雪山倒映在湖里',
    tone: '温柔',
    pictures: [
      ['凌晨的湖面没有一丝风，雪山完整地倒映在水里', '航拍，缓慢前移', '冷蓝'],
      ['女孩站在湖边的背影，呼出的白气慢慢散开', '中景，固定机位', '冷蓝，暖色衣服'],
      ['第一缕阳光照亮山顶，湖面泛起金光', '延时，慢慢推近', '蓝金对比'],
    ],
  },
  {
    words: /^/,
    type: '口播种草',
    style: '海边黄昏，金色逆光，节奏明快',
    hook: '开头先给成片，再说三招',
    tone: '亲切',
    pictures: [
      ['落日下帆船驶过金色的海面', '缓慢推近', '金橙'],
      ['博主在海边支起三脚架，回头对镜头讲解', '中景，手持', '金橙，肤色自然'],
      ['手机取景框特写，太阳落在画面三分之一处', '近景，固定机位', '高对比'],
      ['一条小船经过太阳，剪影清晰', '长焦，固定机位', '橙红'],
      ['博主坐在礁石上对镜头微笑，挥手告别', '慢慢拉远', '蓝紫余晖'],
    ],
  },
]

const clock = (seconds: number) => `00:${String(seconds).padStart(2, '0')}`

/** What the service's model makes of a video: its record, between thoughts and other words. */
export function analysisOf(link: string) {
  const { type, style, hook, tone, pictures } = videos.find(({ words }) => words.test(link))!
  const script = speechIn(link)
  // Cuts after 。？； and ：, so the seaside speech gives five lines for its five pictures. A silent
  // video has no match, and its shots get an empty dialogue.
  const lines = script.match(/[^。？；：]+[。？；：]/g) ?? []
  const shots = pictures.map(([summary, camera, color], index) => ({
    shot_no: index + 1,
    start_time: clock(index * 5),
    end_time: clock(index * 5 + 5),
    seconds: '5',
    summary,
    prompt: index ? '' : `${summary}，${style}，竖屏短视频`,
    dialogue: lines[index] ?? '',
    camera,
    color,
  }))
  const record = { video_type: type, overall_style: style, hook, script, emotion: script && tone, shots }
  return {
    shots,
    type,
    style,
    answer: `<think>先看画面，再听口播，最后切分镜头 {"shots": ?}</think>\n拆解结果如下：\n\`\`\`json\n${JSON.stringify(record, null, 2)}\n\`\`\`\n以上供参考。`,
  }
}

/** The places of a story, which fit every idea. */
const scenes = [
  ['清晨的客厅，阳光从落地窗斜照进来', '缓慢推近', '晨光，暖调', '故事从一个普通的早晨开始'],
  ['主角抬头看向镜头，露出微笑', '中景，固定机位', '柔和自然光', '今天，带你看看我的一天'],
  ['桌上产品的细节特写，瓶身泛着柔光', '微距，环绕半圈', '侧光，浅景深', '好东西，都藏在细节里'],
  ['一杯热咖啡放到面前，热气慢慢升起', '俯拍，慢动作', '暖调顶光', '先给自己一点时间'],
  ['湖边的步道，雪山倒映在水面', '平移跟拍', '清晨冷暖对比', ''],
  ['戴上耳机，周围的声音安静下来', '近景，缓慢推近', '明亮纯色背景', '好音乐，一秒就入戏'],
  ['甜品摆盘的特写，糖霜闪着光', '微距，慢动作', '柔光', '这一口，值得等'],
  ['傍晚的海面泛着金光，一艘帆船驶过', '航拍，缓慢拉远', '金色逆光', '忙完一天，来吹吹海风'],
  ['霓虹街头，主角撑伞走过积水', '侧面跟拍', '蓝紫霓虹', ''],
  ['水墨般的远山，一叶小舟划过', '缓慢拉远', '淡青，留白', '心静下来，路就清楚了'],
  ['一只小猫趴在窗台上，回头看镜头', '固定机位', '暖调', '还有人在等我回家'],
  ['圆月升起，画面慢慢暗下来', '缓慢拉远', '深蓝夜色', '明天见'],
] as const
const views = ['', '换到低机位：', '换到俯拍：', '换到特写：', '慢动作：']

/** A storyboard for an idea. Each `version` tells it in another order. */
export function planShots(idea: string, count: number, version = 0) {
  return Array.from({ length: count }, (_, index) => {
    // With twelve scenes and a step of three, version 1 opens with the fourth scene, and version 4
    // is back at the order of version 0.
    const [scene, camera, lighting, dialogue] = scenes[(index + version * 3) % scenes.length]!
    // From index 12 on the scenes come round again with another view: in version 0, index 14 is
    // the third scene from a low camera.
    const view = views[Math.floor(index / scenes.length) % views.length]!
    const prompt = index ? view + scene : `${idea.replace(/。$/, '')}。${scene}`
    return { shot_no: index + 1, seconds: 5, prompt, summary: prompt, dialogue, camera, lighting }
  })
}

export const planned = {
  tone: '亲切，生活化',
  style: '清新生活感，晨光暖调',
  hook: '第一秒就让主角看向镜头',
  structure: '开场 → 经过 → 细节 → 收尾',
}
