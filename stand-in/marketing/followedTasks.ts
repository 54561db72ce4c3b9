/*
 * Answers requests for product videos: the Agent methods order one from a link or a photo, the
 * MarketingMaster methods from a name and pictures, and both keep it as a job made by startJob. No
 * timer here moves a task along; each answer works out the state from the times and the failure in
 * the job and the time of the call, and reads the order back from the job's record. A retry
 * charges again and sets new times in the same job, so its id stays valid.
 */
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { charge } from '../points/ledger'
import { prices } from '../points/prices'
import { clipNamed, sample } from '../samples'
import { asText, dateText, pageOf, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { ledgerNames, startJob, type Job } from '../studio/jobs'
import { photoClip } from '../studio/photoClip'
import { findJob, jobsOf } from '../works/works'

type Fields = Record<string, unknown>

/** What is found behind a link. */
const products = [
  {
    name: '玻尿酸保湿精华 30ml',
    picture: 'serum',
    points: ['三重玻尿酸，补水不黏腻', '滴管设计，用量好控制', '不添加酒精和香精'],
  },
  {
    name: '手冲陶瓷咖啡杯',
    picture: 'coffee',
    points: ['杯壁加厚，保温更久', '手工上釉，每只花色不同', '可进洗碗机'],
  },
  {
    name: '草莓甜甜圈礼盒',
    picture: 'donut',
    points: ['当天现做，冷链送达', '六种口味一次尝遍', '礼盒自带贺卡'],
  },
]
/** What a photo alone tells. */
const shownProduct = {
  name: '这款好物',
  picture: 'serum',
  points: ['实拍照片，所见即所得', '外观和细节一眼看清', '自用送人都合适'],
}
const clips: Record<string, string> = { serum: 'shot-serum', coffee: 'shot-coffee', donut: 'shot-sweet' }

/**
 * A link that contains a picture word gets that product; any other picks by its length, so 25
 * characters give 25 % 3 = 1, the coffee cup. An empty address means that there is only a photo.
 */
const productAt = (address: string) =>
  !address
    ? shownProduct
    : (products.find(({ picture }) => address.includes(picture)) ??
      products[address.length % products.length]!)

const scripts: Record<string, (name: string, points: string[]) => string> = {
  grass: (name, [first, ...rest]) =>
    `【开场】最近每天都在用的${name}，终于来分享了。\n【展示】${first}，这一点我特别喜欢。\n【细节】${rest.join('；')}。\n【结尾】喜欢的先收藏，慢慢看。`,
  evaluation: (name, points) =>
    `【开场】${name}值不值得买？我们看三点。\n${points.map((point, index) => `【第${index + 1}点】${point}。`).join('\n')}\n【结论】在意这几点的朋友，可以考虑。`,
  promotion: (name, points) =>
    `【开场】等${name}活动的朋友，看过来！\n【卖点】${points.join('，')}。\n【结尾】活动时间和价格以商品页面为准，需要的现在就去看看。`,
}

/** The states that a task passes through, each with the share of its time after which it begins. */
type States = [name: string, from: number][]
/**
 * The shares must rise from 0, since stateOf takes the last entry that has begun, and workflow
 * counts on the positions of these names.
 */
const workflowStates: States = [
  ['pending', 0],
  ['fetching', 0.1],
  ['extracting', 0.3],
  ['script', 0.5],
  ['generating', 0.7],
]
const marketingStates: States = [
  ['pending', 0],
  ['submitted', 0.1],
  ['generating', 0.35],
]

/**
 * The end is checked first, so a failure that was set at the start shows only from readyAt on.
 * Before that, the last state whose share is reached counts: 16 of 40 seconds are 0.4, which is
 * 'extracting' in a workflow.
 */
function stateOf({ startedAt, readyAt, failure }: Job, states: States, now: number) {
  if (now >= readyAt) return failure ? 'failed' : 'completed'
  // Without the lower bound, a clock that stands before startedAt would give a negative share, and
  // no state would match.
  const share = Math.max(0, now - startedAt) / (readyAt - startedAt)
  return states.filter(([, from]) => share >= from).at(-1)![0]
}

const orderOf = ({ record }: Job) => JSON.parse(asText(record.request_params)) as Fields

/** What it knows of the product grows on the way. */
function workflow(job: Job, now: number) {
  const { product_url, product_image, platform, style } = orderOf(job)
  const status = stateOf(job, workflowStates, now)
  const product = productAt(asText(product_url))
  // A failed workflow counts as having come to 'generating', position 4, so its texts stay
  // visible. 'completed' is not in the list and gives -1, which is why has asks for it separately.
  const reached = status === 'failed' ? 4 : workflowStates.findIndex(([name]) => name === status)
  // True once the state at that place is over: during 'script', position 3, has(2) shows the
  // selling points, while has(3) holds the script back until 'generating'.
  const has = (place: number) => status === 'completed' || reached > place
  const write = scripts[asText(style)] ?? scripts.grass!
  return {
    id: job.id,
    status,
    platform,
    style,
    product_name: has(1) ? product.name : '',
    product_image: asText(product_image) || (has(1) ? sample(`${product.picture}.webp`) : ''),
    selling_points: has(2) ? JSON.stringify(product.points) : '',
    script: has(3) ? write(product.name, product.points) : '',
    error_msg: status === 'failed' ? job.failure : '',
    created_at: dateText(job.createdAt),
  }
}

/**
 * The job carries its result from the start, so this must hold it back until readyAt, and after
 * that if the run has failed.
 */
const videoOf = (job: Job, now: number) => (now < job.readyAt || job.failure ? '' : job.result.result_url)

/** The page that starts a workflow and the one that shows it know its video by different names. */
const followedWorkflow = (job: Job, now: number) => ({
  ...workflow(job, now),
  videoResultUrl: videoOf(job, now),
})
const shownWorkflow = (job: Job, now: number) => ({
  ...workflow(job, now),
  video_result_url: videoOf(job, now),
})

function marketingTask(job: Job, now: number) {
  const { product_name, product_img_url, model_img_url } = orderOf(job)
  const status = stateOf(job, marketingStates, now)
  return {
    id: job.id,
    status,
    product_name,
    product_images: [product_img_url],
    model_images: [model_img_url].filter(Boolean),
    points_cost: job.cost,
    created_at: dateText(job.createdAt),
    duration: status === 'completed' ? job.result.duration : undefined,
    video_url: videoOf(job, now),
    error_msg: status === 'failed' ? job.failure : '',
  }
}

function findTask(call: SignedInCall, project: string, id: unknown) {
  const job = findJob({ ...call, body: { id } })
  if (job.record.project_code !== project) throw refuse(404, '任务不存在')
  return job
}

/** Begins again, at the same price. What has failed once does not fail again. */
function retry({ account, now }: SignedInCall, job: Job) {
  // A completed job has no failure, so it is refused here just like one that still runs.
  if (!job.failure || now < job.readyAt) throw refuse(400, '任务正在进行，无需重新提交')
  // Must come before the reset: if charging throws, the job stays failed with its old times and
  // can be tried again.
  charge(account, job.cost, ledgerNames(job.record))
  // The new values are worked out before any is assigned, so readyAt still uses the old startedAt:
  // a run from 1000 to 41000 that is retried at 100000 ends at 140000. Clearing failure lets
  // stateOf end in 'completed'.
  Object.assign(job, {
    startedAt: now,
    readyAt: now + job.readyAt - job.startedAt,
    failure: undefined,
    refunded: undefined,
  })
  return job
}

const workflowWith = (call: SignedInCall) => findTask(call, 'agent_workflow', call.body.workflow_id)
const marketingWith = (call: SignedInCall) => findTask(call, 'marketing_master', call.body.task_id)

const { generate: marketingPrice } = prices.marketing_master!.action!

export const followedTaskMethods: ServiceMethods = {
  /** Free of charge. */
  'Agent.CreateWorkflow': async ({ account, body, now }) => {
    const [link, image] = [asText(body.product_url), asText(body.product_image)]
    if (!link && !image) return refuse(400, '请输入商品链接或上传商品图片')
    if (isMarked(link)) return refuse(2002, '该内容不符合平台规则，请修改后重试')
    if (isMarkedAddress(image)) return refuse(2002, mediaRefusals.image!)
    const { name, picture } = productAt(link)
    // The phrase 生成失败 in the link orders a run that fails at its end. The result is awaited while
    // the argument is built, so the job starts only once photoClip has answered; the product's own
    // clip steps in when there is no photo or no clip comes of it.
    const job = startJob(account, {
      cost: 0,
      seconds: 40,
      failure: link.includes('生成失败') ? '视频生成失败，请重新生成' : undefined,
      record: {
        type: 'video',
        title: name,
        project_code: 'agent_workflow',
        model_name: '智能带货',
        request_params: JSON.stringify({ ...body, prompt: name }),
      },
      result: (image && (await photoClip(image))) || clipNamed(clips[picture]!),
    })
    return followedWorkflow(job, now)
  },
  'Agent.GetWorkflowStatus': (call) => followedWorkflow(workflowWith(call), call.now),
  'Agent.GetWorkflowDetail': (call) => shownWorkflow(workflowWith(call), call.now),
  'Agent.RetryWorkflow': (call) => shownWorkflow(retry(call, workflowWith(call)), call.now),
  'Agent.GetWorkflowList': (call) =>
    pageOf(
      jobsOf(call, 'agent_workflow').map((job) => shownWorkflow(job, call.now)),
      call.body,
    ),

  'MarketingMaster.SubmitTask': async ({ account, body, now }) => {
    const [name, image, model] = [body.product_name, body.product_img_url, body.model_img_url].map(asText)
    if (!name || !image) return refuse(400, '请输入商品名称并上传商品主图')
    if (isMarked(name)) return refuse(2002, '该内容不符合平台规则，请修改后重试')
    if ([image, model!].some(isMarkedAddress)) return refuse(2002, mediaRefusals.image!)
    // With a picture of a model the presenter clip is used; otherwise the clip of the photo, or
    // one picked by the name: five letters without a picture word give 5 % 3 = 2, the donut.
    // duration stands last so that it wins over one from the clip.
    const job = startJob(account, {
      cost: marketingPrice!,
      seconds: 30,
      failure: name.includes('生成失败') ? 'AI引擎繁忙，积分已退回，请重新生成' : undefined,
      record: {
        type: 'video',
        title: name,
        project_code: 'marketing_master',
        model_name: '营销大师',
        request_params: JSON.stringify({ ...body, prompt: name }),
      },
      result: model
        ? { ...clipNamed('presenter-shop'), duration: 4 }
        : { ...((await photoClip(image)) ?? clipNamed(clips[productAt(name).picture]!)), duration: 3 },
    })
    return marketingTask(job, now)
  },
  'MarketingMaster.QueryTask': (call) => marketingTask(marketingWith(call), call.now),
  'MarketingMaster.GetTaskDetail': (call) => marketingTask(marketingWith(call), call.now),
  'MarketingMaster.RetryTask': (call) => marketingTask(retry(call, marketingWith(call)), call.now),
  'MarketingMaster.GetTaskList': (call) =>
    pageOf(
      jobsOf(call, 'marketing_master').map((job) => marketingTask(job, call.now)),
      call.body,
    ),
}
