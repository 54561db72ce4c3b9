/*
 * Builds one small drama from a script and follows it through saving, reading back, pricing, the
 * step checks and the requests for clips. The tests that need a written drama call `written`,
 * which makes a new one, so a test can change its copy freely. `saved` turns such a drama into the
 * task record that `dramaOf` reads. The expected prices, seeds and prompts are worked out from the
 * fixture, so a change to the script there moves numbers and texts in several tests.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { type Drama, dramaOf, emptyDrama, progressOf, readScript, takeScript } from './drama'
import { builtInPrices, charged, clipPrice, clipRate, picturesPrice } from './prices'
import { batchRequest, buildShotPrompt, clipRequest } from './shotPrompt'
import { faultAt, hasAllClips } from './steps'

/**
 * Mixed on purpose in its forms: numbers also come as text ('4', '2', '1'), people in a shot as
 * records or bare names, and many fields are absent. There are two episodes, so the shot of
 * episode 9 belongs to none of them.
 */
const script = {
  title: '湖',
  summary: '一片湖',
  characters: [
    { name: '小满', prompt: '短发', gender: '女性', age: 27 },
    { name: '阿铁', role: '男主角', extra: 1 },
  ],
  locations: [{ name: '街', description: '霓虹' }],
  props: [{ name: '红伞' }],
  episodes: [
    { title: '废铁', hook: '一双蓝眼睛', content: '小满走来\n近景·客厅·深夜\n中 . 街角' },
    { episode: '2', title: '合影' },
  ],
  shots: [
    {
      scene: '第1集',
      episode: 1,
      description: '小满在客厅，坐着看窗外',
      characters: [{ name: '小满' }],
      camera: '近景',
      duration: '4',
    },
    {
      episode: '1',
      description: '阿铁在客厅，站起来走向小满',
      characters: ['小满', '阿铁'],
      camera: '全景',
      location: '霓虹街',
      dialogue: '你好',
      emotion: '好奇',
    },
    { episode: 9, description: '多余的' },
  ],
}
/**
 * Goes the way of a real answer, from text through `readScript` to `takeScript`. The script's two
 * episodes replace the 3 of `emptyDrama`, and task 12 is what the seeds below are reckoned from.
 */
function written(): Drama {
  const drama = { ...emptyDrama(), idea: '一片湖', taskId: 12 }
  takeScript(drama, readScript(JSON.stringify(script))!)
  return drama
}
/**
 * The trip through JSON drops undefined fields and leaves no object shared with the drama, so a
 * later comparison can't succeed merely because both sides hold the same object.
 */
const saved = (drama: Drama) => ({
  task_id: 12,
  step: 2,
  data: JSON.parse(JSON.stringify(progressOf(drama))),
})

it.each([
  { form: 'a record', of: (task: ReturnType<typeof saved>) => task },
  {
    form: 'its text',
    // Here the whole of `data` is text, with the script as text inside it, so `recordIn` has to
    // parse twice.
    of: (task: ReturnType<typeof saved>) => ({ ...task, data: JSON.stringify(task.data) }),
  },
  {
    form: 'a record with the script as a record, too',
    // `script_result` becomes a record again, which `recordIn` passes on without parsing.
    of: (task: ReturnType<typeof saved>) => ({
      ...task,
      data: { ...task.data, script_result: JSON.parse(task.data.script_result) },
    }),
  },
])('a drama that comes back as $form and is saved again stays the same', ({ of }) => {
  const drama = written()
  // Differs from the usual '9:16', so a ratio lost on the way would show as the fallback.
  drama.ratio = '16:9'
  drama.people[0]!.photo = 'https://a/photo.webp'
  drama.shots[1]!.videoUrl = 'https://a/clip.mp4'
  const again = dramaOf(of(saved(drama)))
  // Compares what would be saved next. The task's number and step are not part of `progressOf`, so
  // the next line checks them by themselves.
  expect(progressOf(again)).toEqual(progressOf(drama))
  expect(again).toMatchObject({ taskId: 12, step: 2, ratio: '16:9', idea: '一片湖', episodes: 2 })
  expect(again.people[0]).toMatchObject({ gender: '女性', age: 27 })
  // `_originalIdx` is the shot's position from 0 in the list it was read from; the second shot has
  // 1.
  expect(again.shots[1]).toMatchObject({ location: '霓虹街', emotion: '好奇', _originalIdx: 1 })
})

it('an older record, with bare names and no pictures in its script, keeps what was paid for', () => {
  const drama = dramaOf({
    title: '旧作',
    step: '1',
    characters: ['小满'],
    data: {
      script_result: JSON.stringify({ title: '旧作', locations: [{ name: '街' }] }),
      locations: [{ name: '街', image: 'https://a/street.webp', imageTaskStatus: 'SUCCEEDED' }],
      shots: [{ description: '海' }],
      subtitle: { size: 0, y: 0 },
    },
  })
  // `data` has no characters, so the list beside it is used, and a bare name becomes a person with
  // the default role.
  expect(drama.people).toMatchObject([{ name: '小满', role: '主角', photo: '' }])
  // The script's own 街 has no picture. The saved list has one at the same index, and
  // `withPictures` carries it over.
  expect(drama.script!.locations[0]!.image).toBe('https://a/street.webp')
  expect(drama.shots[0]).toMatchObject({ duration: 5, camera: '中景', episode: 1 })
  // Without an idea in `data`, the task's title serves as one. A subtitle size or height of 0
  // counts as not set and gives 56 and 0.85.
  expect([drama.idea, drama.subtitle.size, drama.subtitle.y]).toEqual(['旧作', 56, 0.85])
})

it.each([
  { prices: builtInPrices, model: 'vidu-q3-turbo', resolution: '540P', rate: 2 },
  { prices: builtInPrices, model: 'vidu-q3-pro', resolution: '720P', rate: 6 },
  // A price of 0 makes no clip free.
  {
    prices: priceList({ ai_drama: { video: { vidu_q3_pro_720p: 7, vidu_q3_turbo_720p: 0 } } }),
    model: 'vidu-q3-turbo',
    resolution: '720P',
    rate: 7,
  },
  { prices: priceList({}), model: 'other', resolution: '720P', rate: 6 },
])('a second of $model in $resolution costs $rate', ({ prices, model, resolution, rate }) => {
  // In the third row the turbo price is 0, so the 7 of the pro model in the same resolution
  // applies. In the last row neither model nor list is known, and the rate is the 6 that the
  // built-in list gives for pro in 720P.
  expect(clipRate(prices, model, resolution)).toBe(rate)
})

it('shown, tested and charged is one price', () => {
  const drama = written()
  // Marking one person's picture as failed takes 10 points off the sum, from 30 to 20.
  expect(picturesPrice(builtInPrices, drama)).toBe(30)
  drama.people[0]!.imageTaskStatus = 'FAILED'
  expect(picturesPrice(builtInPrices, drama)).toBe(20)
  // The first shot lasts 4 seconds and the second, which names no duration, 5. The 27 points for
  // these 9 seconds come to 3 a second.
  expect(clipPrice(builtInPrices, drama, drama.shots.slice(0, 2))).toBe(27)
  // Less than one point is still charged as 1.
  expect(charged(0.4, 1)).toBe(1)
})

it('the way to each step needs what the step before has made', () => {
  const drama = written()
  // Step 3 is asked for, but the answer names the earliest thing missing, the script, and not the
  // clips.
  expect(faultAt(emptyDrama(), 3)).toBe('请先生成剧本')
  expect(faultAt(drama, 2)).toBe('请先生成全部资产：角色定妆照、场景背景图')
  for (const person of drama.people) person.photo = 'https://a/photo.webp'
  drama.script!.locations[0]!.image = 'https://a/street.webp'
  expect(faultAt(drama, 3)).toBe('请先生成全部分镜视频')
  // The one of an episode that is not there does not count.
  for (const shot of drama.shots.slice(0, 2)) shot.videoUrl = 'https://a/clip.mp4'
  // An empty text means that nothing is missing. Episode 9 is above the script's count of 2, so
  // its shot without a clip holds nothing up.
  expect([faultAt(drama, 3), hasAllClips(drama)]).toEqual(['', true])
})

it('a shot tells the model its place, its people, its framing and how it goes on', () => {
  const drama = written()
  drama.people[1]!.photo = 'https://a/robot.webp'
  drama.script!.locations[0]!.image = 'https://a/street.webp'
  drama.shots[0]!.videoUrl = 'https://a/uploads/1.mp4'
  // The places come from the episode's content: 近景·客厅·深夜 gives 客厅·深夜 and "中 . 街角" gives 街角,
  // without their framing words, while the line 小满走来 adds none. As the first shot, it has no part
  // about a shot before it.
  expect(buildShotPrompt(drama, drama.shots[0]!)).toMatchInlineSnapshot(`
    "小满在客厅，坐着看窗外
    【本集剧情】「废铁」一双蓝眼睛

    【空间锚定指令】
    - 景别：近景。人物胸部以上，占据画面中央60%区域。
    - 构图：单人构图，角色居中偏左或偏右（根据视线方向），不要死板地正中央。
    - 光线：自然柔和光，主光源从左上或右上45°方向打来，避免面部过曝或死黑阴影。
    - 禁止：画面中出现扭曲变形的人脸、多余的手指、不自然的肢体比例、漂浮的物体。

    【镜头强制要求】
    1. 画面必须完整展示至少一个角色的上半身或全身，绝对不能只出现一只手、一张脸、一支笔尖、一份合同等局部物体
    2. 本镜头景别为：近景。如果是全景/中景，必须同时展示人物和周围环境；如果是近景/特写，必须是人物头部+肩部，不能只拍眼睛或嘴
    3. 角色表情必须自然、真实、情绪饱满，避免僵硬、诡异、空洞、过度微笑或扭曲的脸部表情
    4. 角色动作必须清晰连贯：如"手悬在签名栏上方"必须同时能看到人物上半身、表情和手部动作，不能只拍手
    5. 视频画面中角色必须占据画面主体，背景不能喧宾夺主

    【场景环境】
    本集发生的环境设定如下：客厅·深夜；街角。每个分镜必须包含这个场景环境的具体元素，不能只有人物动作。
    画面必须展示：人物在哪里、背景有什么陈设/建筑/自然元素、光线氛围如何。
    "
  `)
  // The prompt is taken out so that the rest of the request can be compared exactly, which also
  // catches an added field.
  const { prompt, ...request } = clipRequest(drama, drama.shots[1]!)
  // [Image 1] and [Image 2] stand for the two reference pictures below, in that order: 阿铁, then
  // the street. 小满 has no photo and gets no number. The shot's location 霓虹街 is matched to the
  // place 街.
  expect(prompt).toMatchInlineSnapshot(`
    "[Image 1] [Image 2] 阿铁在客厅，站起来走向小满
    【空间连续性-强制】与上一镜同处于「客厅」，背景、光线、空间布局必须与上一镜完全一致。上一镜人物为「坐着」姿势。人物位置与上一镜保持一致，不要随意调换左右站位。
    【前置画面】上一镜：小满，小满在客厅，坐着看窗外
    【帧间过渡】注意动作的连续性：从上一镜的结束动作自然过渡到本镜的开始动作，避免动作跳跃或瞬移。
    【本集剧情】「废铁」一双蓝眼睛
    【情绪基调】好奇。角色的面部表情、肢体语言必须体现这一情绪。

    【空间锚定指令】
    - 景别：全景。人物全身+周围环境，人物高度占画面50%。
    - 构图：双人全景同框构图，小满在画面左侧1/3处，阿铁在画面右侧1/3处，两人之间有明显的空间距离（约画面宽度的1/3），面向彼此或并排面向镜头。必须同时展示两人全身及周围环境。
    - 光线：自然柔和光，主光源从左上或右上45°方向打来，避免面部过曝或死黑阴影。
    - 禁止：画面中出现扭曲变形的人脸、多余的手指、不自然的肢体比例、漂浮的物体。

    【镜头强制要求】
    1. 画面必须完整展示至少一个角色的上半身或全身，绝对不能只出现一只手、一张脸、一支笔尖、一份合同等局部物体
    2. 本镜头景别为：全景。如果是全景/中景，必须同时展示人物和周围环境；如果是近景/特写，必须是人物头部+肩部，不能只拍眼睛或嘴
    3. 角色表情必须自然、真实、情绪饱满，避免僵硬、诡异、空洞、过度微笑或扭曲的脸部表情
    4. 角色动作必须清晰连贯：如"手悬在签名栏上方"必须同时能看到人物上半身、表情和手部动作，不能只拍手
    5. 视频画面中角色必须占据画面主体，背景不能喧宾夺主
    6. 本镜头为多人全景，所有2个角色必须同时出现在同一画面中，不能只出现其中一人。角色之间保持合理距离，形成完整的空间关系
    7. 【首尾帧强制】本镜头的第一帧已通过首尾帧控镜锁定为上一镜的最后一帧。场景、人物位置、动作状态必须从该帧无缝延续，不得跳变。上一镜站着的人物本镜不能突然坐着，除非描述明确写了坐下动作。

    【场景背景参考】街：霓虹
    角色说："你好""
  `)
  // The first frame is cut from the previous clip at 3800 ms, which is 200 ms before the end of
  // its 4 seconds. The seed is 97 here.
  expect(request).toEqual({
    reference_images: ['https://a/robot.webp', 'https://a/street.webp'],
    resolution: '720P',
    ratio: '9:16',
    duration: 5,
    model: 'vidu-q3-turbo',
    previous_video_url: '',
    first_frame_url: 'https://a/uploads/1.mp4?x-oss-process=video/snapshot,t_3800,f_jpg,w_720,m_fast',
    seed: 7 * 12 + 13,
  })
})

it('a shot that was refused is filmed without the words of its place, which nobody can change', () => {
  const drama = written()
  drama.script!.locations[0]!.image = 'https://a/street.webp'
  const shot = drama.shots[1]!
  expect(buildShotPrompt(drama, shot)).toContain('【场景背景参考】街')
  // The refusal is recognised by the words of this error. Only the text about the place goes; its
  // picture is still sent as a reference.
  shot.error = '任务失败: Input data may contain inappropriate content.'
  expect(buildShotPrompt(drama, shot)).not.toContain('场景背景参考')
  expect(clipRequest(drama, shot).reference_images).toEqual(['https://a/street.webp'])
})

it('in a batch each shot keeps its number, wherever it stands', () => {
  const drama = written()
  // The second shot now stands first in the list, yet must go out with index 1, the position it
  // had when the script was read, so that its clip finds its way back.
  drama.shots.shift()
  const { shots, config } = batchRequest(drama, drama.shots.slice(0, 1))
  expect(JSON.parse(shots)).toMatchObject([{ index: 1, characters: ['小满', '阿铁'], duration: 5 }])
  // The batch has one seed for all its shots, 7 × 12 = 84, without the 13 that the second shot
  // adds when filmed alone.
  expect(JSON.parse(config)).toMatchObject({ seed: 84, sequentialMode: false })
})
