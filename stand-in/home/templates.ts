/*
 * Offers the library of templates and decides who may use them. Fixed rows, effects of single
 * studios, fashion clips and the adopted proposals of users are joined by templatesFor, which
 * feeds both the public list and the check before use. That check takes points, remembers the
 * purchase in the account and passes the points on to the author of a proposal. Use counts change
 * in the shared objects themselves and last as long as the process.
 */
import { charge } from '../points/ledger'
import { sample } from '../samples'
import { asNumber, pageOf, refuse, type Call, type PublicMethods, type ServiceMethods } from '../service'
import { actorAnswer } from '../studio/actors'
import { adoptedProposals, rewardAuthor } from './proposals'

/**
 * Ids count from 1 in this order and are also what proposals store as category_id, so a new
 * category belongs at the end.
 */
const categories = ['潮玩', '电商', '国风', '短视频', '家居', '写真', '节日海报'].map((name, index) => ({
  id: index + 1,
  name,
}))

/**
 * The category must be one of the names above: the lookup of its id has no fallback, and a
 * misspelt one throws while the module loads. The picture is a bare name, completed according to
 * the kind of project.
 */
type Row = [title: string, category: string, project: string, picture: string, uses: number, prompt: string]

/**
 * The position gives the id, and titles are the keys into gates. A title changed here but not
 * there makes its template free for everybody.
 */
const rows: Row[] = [
  [
    '把自己做成盲盒手办',
    '潮玩',
    'banana',
    'toy',
    12043,
    '把照片里的人做成盲盒手办，圆润可爱，纯色背景，棚拍光',
  ],
  [
    '护肤品棚拍，自带树影与晨光',
    '电商',
    'gpt_image',
    'serum',
    8642,
    '护肤精华瓶立在圆台上，树影与晨光，清新棚拍',
  ],
  ['水墨山水壁纸', '国风', 'banana', 'ink', 3860, '水墨山水，红日，远山层叠，江上一叶小舟，留白'],
  ['落日航行电影运镜', '短视频', 'grok', 'sea', 26015, '落日下帆船驶过金色海面，镜头缓缓推近，电影质感'],
  ['奶油风客厅改造', '家居', 'design', 'room', 5127, '奶油风客厅，落地窗外是清晨的树影'],
  ['围巾小猫玩偶', '潮玩', 'banana', 'cat-1', 9310, '戴围巾的小猫玩偶，纯色背景，柔和棚拍光'],
  ['霓虹雨夜街头', '写真', 'seedream_image', 'neon', 7218, '霓虹灯下的雨夜街头，地面倒影，电影感'],
  ['中秋月夜海报', '节日海报', 'gpt_image', 'moon', 4406, '中秋圆月，桂花与灯笼，温暖的节日海报'],
  ['雪山湖边产品图', '电商', 'banana', 'lake', 2954, '把产品放在雪山湖边的岩石上，清晨柔光'],
  ['甜甜圈新品海报', '电商', 'gpt_image', 'donut', 3371, '草莓甜甜圈特写，糖霜与彩针，明亮背景'],
  ['清新人像写真', '写真', 'banana', 'girl', 15820, '自然光人像写真，浅色背景，清新通透'],
  ['抬头的小猫，一秒融化', '短视频', 'grok', 'cat', 18730, '小猫玩偶抬头看向镜头，耳朵轻轻抖动，暖色棚拍'],
  ['水墨江山动起来', '短视频', 'wanxiang', 'ink', 6402, '水墨山水缓缓展开，小舟驶过江面，云雾流动'],
  ['雪山湖面延时', '短视频', 'kling', 'lake', 4180, '雪山倒映湖面，云影掠过，清晨延时摄影'],
  [
    '口红新品台展',
    '电商',
    'gpt_image',
    'lipstick',
    11260,
    '正红色口红立在圆台上，金色细节，粉色背景，高级棚拍',
  ],
  ['熊猫抱竹盲盒', '潮玩', 'banana', 'panda', 20418, '抱着竹子的熊猫手办，圆润哑光材质，浅绿背景'],
  ['新年礼盒海报', '节日海报', 'gpt_image', 'gift', 8093, '系着金色丝带的新年礼盒，红灯笼，喜庆红色背景'],
  ['咖啡馆菜单主图', '电商', 'banana', 'coffee', 5236, '红色咖啡杯与曲奇，奶油色背景，俯拍，暖光'],
  ['一起去太空', '潮玩', 'banana', 'rocket', 3655, '卡通火箭从云里起飞，星球点缀，蓝色背景，立体黏土质感'],
  ['掌心里的小机器人', '潮玩', 'seedream_image', 'robot', 7741, '白色小机器人挥手打招呼，屏幕笑脸，浅蓝背景'],
  [
    '降噪耳机主图',
    '电商',
    'gpt_image',
    'headphones',
    6127,
    '白色头戴耳机悬在圆台上，橙色背景，干净的商品主图',
  ],
  ['仙人掌也会害羞', '潮玩', 'banana', 'cactus', 2841, '开花的仙人掌盆栽，害羞表情，粉色背景，黏土质感'],
  ['森林蘑菇小屋', '家居', 'banana', 'house', 4932, '红色蘑菇小屋，木门与石板路，童话森林，柔和晨光'],
  [
    '三球冰淇淋夏日海报',
    '节日海报',
    'gpt_image',
    'icecream',
    5518,
    '草莓香草冰淇淋，巧克力淋面与彩针，天蓝背景',
  ],
  ['土星旅行明信片', '写真', 'seedream_image', 'planet', 3076, '带光环的橙色行星，紫色宇宙，圆润立体插画'],
  ['浴缸小黄鸭', '潮玩', 'banana', 'duck', 9867, '小黄鸭坐在泡泡里，湖绿色背景，光滑塑料质感'],
  ['灰猫换新领巾', '潮玩', 'banana', 'cat-3', 2210, '戴黄色领巾的灰猫玩偶，薄荷绿背景，柔和棚拍光'],
]
/** What some templates ask for: a membership, or points for their creator. */
const gates: Record<string, { template_level: number; points_cost: number }> = {
  把自己做成盲盒手办: { template_level: 1, points_cost: 0 },
  '护肤品棚拍，自带树影与晨光': { template_level: 2, points_cost: 12 },
  落日航行电影运镜: { template_level: 2, points_cost: 20 },
  清新人像写真: { template_level: 2, points_cost: 15 },
}

/**
 * Decides which rows get a clip and a cover in place of a picture: 'ink' becomes ink.webp for
 * banana, but clip-ink.mp4 and clip-ink.webp for wanxiang.
 */
const videoProjects = ['grok', 'wanxiang', 'kling']

/**
 * A video row has no image_url key at all, and pictureTemplates relies on that when it tests with
 * "in". is_hot is settled at load from the row's figure, so later uses raise use_count but not the
 * mark. is_new falls to indexes above 22, which are ids 24 to 27.
 */
const templates = rows.map(([title, category, project, picture, uses, prompt], index) => ({
  id: index + 1,
  title,
  prompt,
  category_id: categories.find(({ name }) => name === category)!.id,
  category_name: category,
  project_code: project,
  ...(videoProjects.includes(project)
    ? { video_url: sample(`clip-${picture}.mp4`), video_cover: sample(`clip-${picture}.webp`) }
    : { image_url: sample(`${picture}.webp`) }),
  ...(gates[title] ?? { template_level: 0, points_cost: 0 }),
  use_count: uses,
  is_hot: uses > 9000 ? 1 : 0,
  is_new: index > 22 ? 1 : 0,
}))

/** Studios that have effects of their own, by their project code. */
const studios = ['jimeng', 'pixverse_r2v', 'hailuo_video', 'grok', 'veo', 'sora2', 'kling', 'happyhorse']

/** An effect that is free, one that is sold and one for members. They have no category: only their studio lists them. */
const effects = studios.flatMap((project_code, studio) =>
  [
    { title: '小猫看镜头', clip: 'cat', prompt: '小猫玩偶抬头看向镜头，耳朵轻轻抖动，暖色柔光' },
    {
      title: '帆船归港',
      clip: 'sea',
      prompt: '傍晚的帆船驶回港湾，镜头跟随，电影质感',
      level: 2,
      points: 10,
    },
    { title: '墨染群山', clip: 'ink', prompt: '一滴墨落入水中，晕染成层叠的群山', level: 1 },
  ].map(({ title, clip, prompt, level = 0, points = 0 }, index) => ({
    id: 1000 + studio * 10 + index,
    title,
    prompt,
    category_id: undefined,
    project_code,
    video_url: sample(`clip-${clip}.mp4`),
    template_level: level,
    points_cost: points,
    use_count: 0,
  })),
)

/** To look at where clothes are shown on a model. One has no video. */
const fashion = [
  { title: '职场通勤西装', video_url: sample('presenter-office.mp4') },
  { title: '湖边白色卫衣', video_url: sample('presenter-lake.mp4') },
  { title: '红裙上身效果', image_url: '/uploads/demo/tryon/result.jpg' },
  { title: '酒红外套口播', video_url: sample('presenter-studio.mp4') },
].map((template, index) => ({
  ...template,
  id: 2000 + index,
  prompt: '模特穿着参考服装，面向镜头自然展示',
  category_id: undefined,
  project_code: 'aimodel',
  template_level: 0,
  points_cost: 0,
  use_count: 0,
}))

/** Prompts with a picture, which anyone may take into the two-channel image generator. */
export const pictureTemplates = templates.flatMap(({ id, title, prompt, ...media }) =>
  'image_url' in media ? [{ id, title, prompt, cover: media.image_url }] : [],
)

/** Media that anyone may take into a studio. */
const examples = [
  { type: 'image', title: '清新人像', file_url: sample('girl.webp') },
  { type: 'image', title: '职场模特', file_url: '/uploads/demo/tryon/model.jpg' },
  { type: 'image', title: '围巾小猫', file_url: sample('cat-1.webp'), template_level: 1 },
  { type: 'video', title: '左右摇摆', file_url: sample('clip-sway.mp4'), duration: 4 },
  { type: 'video', title: '点头打招呼', file_url: sample('clip-nod.mp4') },
]

/** What users have proposed comes first. The tenant has chosen who makes it. */
const templatesFor = ({ client, account }: Pick<Call, 'client' | 'account'>) => [
  ...adoptedProposals(client).map((proposal) => ({
    ...proposal,
    author: undefined,
    is_own: proposal.author === account ? 1 : 0,
    category_name: categories.find(({ id }) => id === proposal.category_id)?.name ?? '',
    project_code: proposal.video_url ? 'grok' : 'banana',
    template_level: proposal.points_cost > 0 ? 2 : 0,
    is_new: 1,
  })),
  ...[...templates, ...effects, ...fashion].map((template) => ({ ...template, is_own: 0 })),
]

/**
 * These answer visitors without an account as well, for whom is_own and purchased are 0.
 */
export const templateMethods: PublicMethods = {
  'PromptTemplate.getPublicCategories': () => ({ list: categories }),
  'PromptTemplate.GetPublicList': (call) => {
    const { client, account, body } = call
    // The actors get the first look at the call, and whatever they answer replaces the list of
    // templates.
    const answer = actorAnswer(call)
    if (answer) return answer
    // Asked for nothing in particular, it answers ideas for videos.
    if (!Object.keys(body).length) return effects.slice(0, 3).map(({ prompt }) => ({ prompt }))
    // A project code brings in the effects and fashion clips, which have no category: 'kling'
    // gives template 14 and effects 1060 to 1062. Without a code they are left out. A category
    // then narrows the result further, so 'kling' with category 4 gives template 14 alone.
    // Purchases are marked before paging, on copies, so one user's mark never reaches the shared
    // templates.
    return pageOf(
      templatesFor({ client, account })
        .filter(({ project_code, category_id }) =>
          body.project_code ? project_code === body.project_code : category_id !== undefined,
        )
        .filter(
          ({ category_id }) => !asNumber(body.category_id) || category_id === asNumber(body.category_id),
        )
        .map((template) => ({ ...template, purchased: account?.templates.has(template.id) ? 1 : 0 })),
      body,
    )
  },
  'WanxiangExample.List': () => ({ list: examples }),
  'PromptTemplate.IncrementUse': ({ client, body }) => {
    // Searches the stored objects rather than templatesFor, whose copies would lose the count.
    // Adopted proposals come out of their filter as the same objects, so their own use_count rises
    // too.
    const template = [...adoptedProposals(client), ...templates, ...effects].find(
      ({ id }) => id === asNumber(body.id),
    )
    // An id that is not found is passed over, and the answer is the same.
    if (template) template.use_count++
    return {}
  },
}

/**
 * Decides whether a signed-in user may use a template and settles the payment in the same call. A
 * refusal for want of membership or points is a normal answer with allowed 0; only an unknown
 * template is an error.
 */
export const templateGateMethods: ServiceMethods = {
  'TemplateLevel.checkUse': ({ client, account, body }) => {
    // Looks among what this user can see, so a proposal that still waits or was refused counts as
    // not found.
    const template = templatesFor({ client, account }).find(({ id }) => id === asNumber(body.template_id))
    if (!template) return refuse(404, '模板不存在')
    const { id, template_level, points_cost, is_own } = template
    // The app sends whoever is no member to the packages of points.
    const isMember = account.level > 0 || account.purchases.some(({ status }) => status === 1)
    // Level 1 is for members and never costs points. The answer comes before the tests on
    // ownership and purchase, which concern level 2.
    if (template_level === 1) return isMember ? { allowed: 1 } : { allowed: 0, need_member: 1 }
    // Nobody pays for a free template, for their own, or twice for the same one.
    if (template_level === 0 || is_own || account.templates.has(id)) return { allowed: 1, points_deducted: 0 }
    if (account.points < points_cost) return { allowed: 0, reason: '积分不足，请先充值' }
    // From here on the balance is known to suffice. With 50 points, template 4 takes 20 and leaves
    // 30; the id is then remembered, so the next call stops above with 0 deducted. The author of a
    // proposal receives the full price.
    charge(account, points_cost, { project_code: 'template' })
    account.templates.add(id)
    rewardAuthor(id, points_cost)
    return { allowed: 1, points_deducted: points_cost }
  },
}
