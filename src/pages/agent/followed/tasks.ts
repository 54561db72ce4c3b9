import { jobState } from '@/service/jobState'
import { ageText } from '@/utils/age'
import { formatDateTime, timeOf } from '@/utils/time'
import { isRecord, asNumber, asText, type Fields } from '@/utils/values'

/** Work that the service does by itself, from a state to the next. */
export interface FollowedTask {
  id: string
  status: string
  name: string
  /** The product, and the model where there is one. */
  pictures: string[]
  /** In a few words, such as the platform. */
  tags: string[]
  points: number
  createdAt: string
  /** The same as a list tells it. */
  begun: string
  /** Of the finished video; 0 where nobody tells it. */
  seconds: number
  video: string
  reason: string
  /** What a step has brought, by its state. */
  yields: Record<string, string | string[]>
}

interface TaskState {
  label: string
  /** How far the work is then, and in which words. */
  percent?: number
  text?: string
}

export interface TaskKind {
  /** What the service calls the id of a task. */
  idName: string
  methods: { list: string; detail: string; retry: string }
  /** Its pages: where tasks are ordered, and where one is shown. `linkName` stands before the id in its address. */
  studio: string
  detail: string
  linkName: string
  /** In their order; the last one has failed. */
  states: Record<string, TaskState>
  /** The states that the user sees as steps. */
  steps: { state: string; name: string; text: string }[]
  read: (record: Fields) => FollowedTask
  words: {
    list: string
    detail: string
    untitled: string
    empty: string
    /** Below it, and on the button that leads to the first one. */
    invitation: string
    invite: string
    failure: string
    /** In place of a reason. */
    unknownReason: string
    restarted: string
    notRestarted: string
  }
}

const picturesOf = (...lists: unknown[]) =>
  lists.flatMap((list) => asText(Array.isArray(list) ? list[0] : list) || [])

const platforms: Record<string, string> = { taobao: '淘宝', jingdong: '京东', pinduoduo: '拼多多' }
const styles: Record<string, string> = { grass: '种草风', evaluation: '测评风', promotion: '促销风' }

/** The service sends them as a list, or as its JSON. */
function readPoints(points: unknown): string[] {
  try {
    const list: unknown = typeof points === 'string' ? JSON.parse(points) : points
    return Array.isArray(list)
      ? list.map((point) => (isRecord(point) ? '' : String(point))).filter(Boolean)
      : []
  } catch {
    return []
  }
}

export const taskKinds = {
  workflow: {
    idName: 'workflow_id',
    methods: {
      list: 'Agent.GetWorkflowList',
      detail: 'Agent.GetWorkflowDetail',
      retry: 'Agent.RetryWorkflow',
    },
    studio: '/pages/agent/product-video',
    detail: '/pages/agent/workflow-detail',
    linkName: 'workflow_id',
    states: {
      pending: { label: '等待中', percent: 10, text: '等待处理...' },
      fetching: { label: '抓取中', percent: 30, text: '抓取商品信息...' },
      extracting: { label: '分析中', percent: 55, text: 'AI分析卖点...' },
      script: { label: '生成脚本中', percent: 70, text: '生成脚本中...' },
      generating: { label: '生成中', percent: 80, text: '生成视频中...' },
      completed: { label: '已完成' },
      failed: { label: '失败' },
    },
    steps: [
      { state: 'fetching', name: '抓取商品信息', text: '解析链接获取商品数据' },
      { state: 'extracting', name: 'AI提取卖点', text: '智能分析商品核心卖点' },
      { state: 'script', name: '生成脚本', text: '自动生成视频脚本' },
      { state: 'generating', name: '生成视频', text: '自动生成带货视频' },
      { state: 'completed', name: '完成', text: '视频生成完毕' },
    ],
    read: (record) => ({
      ...readCommon(record),
      begun: ageText(timeOf(record.created_at)),
      pictures: picturesOf(record.product_image),
      tags: [platforms[asText(record.platform)] ?? '未知平台', styles[asText(record.style)] ?? '未知风格'],
      video: asText(record.video_result_url) || asText(record.videoResultUrl),
      yields: { extracting: readPoints(record.selling_points), script: asText(record.script) },
    }),
    words: {
      list: 'AI智能带货记录',
      detail: '工作流详情',
      untitled: '未知商品',
      empty: '暂无记录',
      invitation: '快去创建你的第一个AI智能带货视频吧',
      invite: '立即创建',
      failure: '失败原因',
      unknownReason: '',
      restarted: '已重新启动工作流',
      notRestarted: '重新生成失败',
    },
  },
  marketing: {
    idName: 'task_id',
    methods: {
      list: 'MarketingMaster.GetTaskList',
      detail: 'MarketingMaster.GetTaskDetail',
      retry: 'MarketingMaster.RetryTask',
    },
    studio: '/pages/agent/marketing-master',
    detail: '/pages/agent/marketing-master-detail',
    linkName: 'id',
    states: {
      pending: { label: '等待中' },
      submitted: { label: '已提交' },
      generating: { label: '生成中' },
      completed: { label: '已完成' },
      failed: { label: '失败' },
    },
    steps: [
      { state: 'submitted', name: '任务已提交', text: '正在等待AI引擎处理' },
      { state: 'generating', name: 'AI生成中', text: '正在智能生成营销视频' },
      { state: 'completed', name: '生成完成', text: '营销视频已生成完毕' },
    ],
    read: (record) => ({
      ...readCommon(record),
      pictures: picturesOf(record.product_images, record.model_images),
      tags: [],
      video: asText(record.video_url),
      yields: {},
    }),
    words: {
      list: '营销大师记录',
      detail: '任务详情',
      untitled: '未命名商品',
      empty: '暂无营销视频记录',
      invitation: '上传商品图，几分钟就有一条营销视频',
      invite: '去生成',
      failure: '生成失败',
      unknownReason: '未知错误',
      restarted: '已重新提交',
      notRestarted: '重试失败',
    },
  },
} satisfies Record<string, TaskKind>

function readCommon(record: Fields) {
  return {
    id: asText(record.id),
    status: { running: asText(record.status), done: 'completed', failed: 'failed' }[jobState(record.status)],
    name: asText(record.product_name),
    points: asNumber(record.points_cost),
    createdAt: formatDateTime(record.created_at),
    begun: formatDateTime(record.created_at),
    seconds: asNumber(record.duration),
    reason: asText(record.error_msg),
  }
}

export const stateOf = ({ states }: TaskKind, status: string): TaskState =>
  states[status] ?? { label: '处理中' }

export const isRunning = ({ status }: FollowedTask) => status !== 'completed' && status !== 'failed'

/** How far it is in one line, such as "AI提取卖点 · 2 / 5". */
export function progressText(kind: TaskKind, task: FollowedTask): string {
  if (task.status === 'completed') return '视频已生成'
  const place = kind.steps.findIndex(({ state }) => stepMark(kind, task, state) === 'active')
  if (place < 0) return stateOf(kind, task.status).label
  return `${kind.steps[place]!.name} · ${place + 1} / ${kind.steps.length}`
}

/** A finished work has no step left to do; a failed one shows none. */
export function stepMark({ states }: TaskKind, { status }: FollowedTask, step: string) {
  const order = Object.keys(states).slice(0, -1)
  const [now, place] = [order.indexOf(status), order.indexOf(step)]
  if (place < now || (place === now && status === 'completed')) return 'done'
  return place === now ? 'active' : ''
}
