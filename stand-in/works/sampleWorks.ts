/*
 * Fills an account with ready-made works. `sampleWorks` describes them briefly, and `addWork`
 * turns a description into a real job with `startJob`, then moves its times back by `minutesAgo`.
 * A work therefore runs through the same job code as an ordered one, and its state follows from
 * its times: no age and some `seconds` leaves it running, while a greater age shows it finished or
 * failed. `addWorks` chooses between the whole collection and a number of plain videos.
 */
import { sample, sampleClip, samplePicture } from '../samples'
import { timeOf, type Account } from '../state'
import { startRun, type Film } from '../studio/film'
import { analysisOf, planned, planShots } from '../studio/filmTexts'
import { startJob } from '../studio/jobs'

/**
 * Only the project, the prompt and the age are required; `addWork` supplies defaults for the rest.
 */
interface SampleWork {
  project: string
  /** "image" when not given. */
  type?: string
  /**
   * The project's own name when not given.
   */
  model?: string
  prompt: string
  /**
   * How far `addWork` moves the job's times into the past. With 0 the job has only just begun.
   */
  minutesAgo: number
  /** How long the job takes. */
  seconds?: number
  /**
   * The message the job fails with. Without it the job succeeds.
   */
  failure?: string
  /** What was ordered besides the words. */
  order?: Record<string, unknown>
  /** What its record and its result tell besides. */
  record?: Record<string, unknown>
  /**
   * Laid over the usual result for the type, so it needs to name only the fields that differ or
   * are added.
   */
  result?: Record<string, unknown>
  /** What is made of it on a workbench; `begun` is when. */
  film?: (begun: number) => Film
}

const lyrics = '[Verse]\n晚风经过第七街\n路灯把影子拉得很长\n[Chorus]\n我们慢慢走\n不赶时间'

/**
 * The stages share one `group_id`, which makes them a set. `batch_index` gives each its place in
 * it and also goes to `samplePicture`.
 */
const stage = (name: string, batch_index: number): SampleWork => ({
  project: 'slim_process',
  model: 'gpt-image-2',
  prompt: `三个月的改变，当前阶段：${name}。`,
  minutesAgo: 300,
  record: { group_id: 'grp_samples', batch_index },
  result: { result_url: samplePicture('', batch_index) },
})

/**
 * This and the storyboard are worked out once, when the module loads. The `film` functions below
 * pass the same arrays on at each call.
 */
const analysis = analysisOf('')
const storyboard = planShots('一只小猫的城市旅行', 4)

/** One work of every kind, in every state that a user can meet. The newest come first. */
export const sampleWorks: SampleWork[] = [
  { project: 'design', prompt: '奶油风客厅，落地窗外是清晨的树影', minutesAgo: 0, seconds: 90 },
  { project: 'jimeng', type: 'video', prompt: '湖面上的晨雾慢慢散开', minutesAgo: 0, seconds: 45 },
  { project: 'banana', prompt: '戴围巾的小猫玩偶，纯色背景，柔和棚拍光', minutesAgo: 40 },
  {
    project: 'wanxiang',
    type: 'video',
    prompt: '小猫玩偶抬头看镜头',
    minutesAgo: 95,
    order: { wanxiang_mode: 'img2video', images: JSON.stringify([sample('cat-1.webp')]) },
  },
  {
    project: 'product_note',
    prompt: '夏季护肤精华',
    minutesAgo: 120,
    result: {
      image_url: sample('serum.webp'),
      generated_images: [sample('serum.webp'), sample('girl.webp')],
      result: {
        titles: ['油皮亲妈！这瓶精华我回购了三次', '夏天脸不油的秘密'],
        copywriting: [{ style: '真实体验', content: '用了两周，毛孔细了一圈。早晚各两滴，吸收很快。' }],
        hashtags: ['#护肤', '#精华推荐', '#夏季护肤'],
      },
    },
  },
  stage('第一周', 0),
  stage('第一个月', 1),
  stage('第三个月', 2),
  {
    project: 'music',
    type: 'music',
    prompt: '城市民谣，傍晚，木吉他',
    minutesAgo: 150,
    record: { title: '晚风经过第七街', tags: '城市民谣,木吉他', duration: 12 },
    result: { audio_url: sample('song-evening.mp3'), image_url: sample('song.webp'), lyrics },
  },
  {
    project: 'music',
    type: 'music',
    prompt: '清晨的咖啡馆',
    minutesAgo: 0,
    seconds: 60,
    record: { make_instrumental: 1 },
  },
  {
    project: 'comic',
    type: 'video',
    prompt: '小船出海',
    minutesAgo: 200,
    record: { story_text: '# 小船出海\n清晨，老渔夫推开了木门。', mode: 'comic' },
  },
  {
    project: 'drama',
    type: 'video',
    prompt: '逆袭',
    minutesAgo: 400,
    record: { title: '归来的设计师', genre: '都市', total_episodes: 3 },
  },
  {
    project: 'drama',
    type: 'video',
    prompt: '宫廷',
    minutesAgo: 900,
    record: { title: '长安旧梦', audit_status: 'manual_block', audit_reason: '画面不符合规范' },
  },
  {
    project: 'hotcopy',
    type: 'video',
    prompt: '',
    minutesAgo: 220,
    record: { hotcopy_type: analysis.type },
    result: { prompt: analysis.answer },
    // Holds shots but no run, so the start time is not needed.
    film: () => ({ shots: analysis.shots }),
  },
  {
    project: 'hotcopy',
    model: 'hotcopy_work',
    type: 'video',
    prompt: '一只小猫的城市旅行',
    minutesAgo: 260,
    // The run starts at `begun`, which `addWork` sets as far back as the job itself, here 260
    // minutes. A run begun now would lag behind its own job. `startRun` gets each shot with its
    // prompt repeated as `text`.
    film: (begun) => ({
      planned: storyboard.length,
      shots: storyboard,
      board: { ...planned, resolution: '720P', aspect_ratio: '9:16' },
      run: startRun(
        storyboard.map((shot) => ({ ...shot, text: shot.prompt })),
        6,
        begun,
      ),
    }),
  },
  {
    project: 'video_digital_human',
    model: 'aliyun_videoretalk',
    type: 'digital_human',
    prompt: '大家好，今天给大家介绍一款新品。',
    minutesAgo: 310,
  },
  {
    project: 'digital_human_pro',
    model: 'niwaai_vpro',
    type: 'digital_human',
    prompt: '欢迎来到我的直播间',
    minutesAgo: 0,
    seconds: 75,
  },
  {
    project: 'animateanyone',
    model: 'animateanyone_video',
    type: 'digital_human',
    prompt: '照片跳舞',
    minutesAgo: 700,
  },
  { project: 'video_edit', model: 'ai_subtitle', type: 'video', prompt: '加字幕', minutesAgo: 720 },
  {
    project: 'remove_subtitle',
    model: 'remove_subtitle_pro',
    type: 'video',
    prompt: '湖边短片',
    minutesAgo: 760,
  },
  { project: 'remove_image_subtitle', prompt: '城市夜景', minutesAgo: 780 },
  {
    project: 'pixverse_upscale',
    model: 'pixverse-upscale',
    type: 'video',
    prompt: '水墨动画超清',
    minutesAgo: 800,
  },
  { project: 'video_sales', prompt: '甜甜圈新品海报', minutesAgo: 820 },
  {
    project: 'banana',
    prompt: '把产品放进雪山湖边',
    minutesAgo: 1200,
    failure: '参考图太小，请换一张边长 512 像素以上的图片。10 积分已退回。',
    order: { images: JSON.stringify([sample('serum.webp'), sample('lake.webp')]) },
  },
  {
    project: 'kling',
    type: 'video',
    prompt: '汽车驶过沙漠公路',
    minutesAgo: 1300,
    failure: 'upstream_saturated: too many requests',
  },
  {
    project: 'gpt_image',
    prompt: '明星同款海报',
    minutesAgo: 1400,
    record: { output_audit_status: 'block' },
  },
  { project: 'banana', prompt: '水墨山水，红日，江上一叶小舟', minutesAgo: 1440 },
  { project: 'grok', type: 'video', prompt: '落日下帆船驶过金色海面，镜头缓缓推近', minutesAgo: 2870 },
  { project: 'gpt_image', prompt: '护肤精华瓶立在圆台上，树影与晨光', minutesAgo: 2980 },
]

/**
 * Takes a work from `sampleWorks` or one put together by the caller, and starts it at no cost to
 * the account.
 */
export function addWork(account: Account, work: SampleWork) {
  // These defaults make the shortest entry a finished picture whose model bears the project's
  // name.
  const { project, model = project, type = 'image', prompt, minutesAgo, seconds = 0, failure } = work
  // The extra record fields go into the request as well as into the record below. In both places
  // they are spread last, so a title such as 长安旧梦 replaces AI作品 in the record.
  const params = { prompt, ...work.order, ...work.record }
  // Types without an entry here, such as video and digital_human, fall back to a sample clip. The
  // work's own result goes on top: the evening song replaces the morning one, while an
  // instrumental without a result keeps it.
  const results: Record<string, object> = {
    image: { result_url: samplePicture(prompt) },
    music: { audio_url: sample('song-morning.mp3') },
  }
  // The film's start is reckoned from the account's own clock, which `timeOf` reads, and not from
  // the machine's.
  const job = startJob(account, {
    cost: 0,
    seconds,
    failure,
    record: {
      type,
      title: 'AI作品',
      project_code: project,
      model_code: model,
      request_params: JSON.stringify(params),
      ...work.record,
    },
    result: { ...(results[type] ?? sampleClip(prompt)), ...work.result },
    film: work.film?.(timeOf(account.client) - minutesAgo * 60_000),
  })
  // Possible only once `startJob` has set the times. All three move by the same amount, so the job
  // keeps its length: 40 minutes take 2,400,000 ms from each. Moving only some would change how
  // long it seems to have waited or run.
  for (const time of ['createdAt', 'startedAt', 'readyAt'] as const) job[time] -= minutesAgo * 60_000
}

/** "samples": one of every kind. A number: so many finished videos. */
export function addWorks(account: Account, wanted: unknown) {
  // `reverse` works in place, so it gets a copy; otherwise the exported list would be turned round
  // for its next user. The first entry is added last.
  if (wanted === 'samples') for (const work of [...sampleWorks].reverse()) addWork(account, work)
  // Any other value that is not a number counts as 0 and adds nothing.
  const count = typeof wanted === 'number' ? wanted : 0
  const prompts = ['小猫玩偶抬头看镜头', '湖面上的晨雾慢慢散开', '落日下帆船驶过金色海面，镜头缓缓推近']
  for (let left = count; left > 0; left--) {
    // Counts down, so the oldest is added first. For 3 the prompts are the first with 3, the third
    // with 2 and the second with 1, each a minute younger than the one before. The number keeps
    // repeated prompts apart.
    const prompt = `${prompts[left % prompts.length]} ${left}`
    addWork(account, { project: 'jimeng', type: 'video', prompt, minutesAgo: left })
  }
}
