import { formatDateTime } from '@/utils/time'
import { asNumber, asText, type Fields, isYes } from '@/utils/values'
import { pointsLogTitles } from './pointsLogTitles'

/** One movement of the user's points, or all of one kind and day. */
export interface PointsLogEntry {
  id: string
  change_points: number
  /** "recharge", "consume", "reward", "refund", "ad_reward" or none. */
  change_type: string
  remark: string
  project_code: string
  model_code: string
  model_display_name: string
  created_at: string
  /** How many uses the service has merged into this entry; 0 for a single movement. */
  count: number
  /** How many of them were read aloud, and what that has cost. */
  tts_count: number
  tts_points: number
}

export function readPointsLogEntry(fields: Fields): PointsLogEntry {
  return {
    id: asText(fields.id),
    change_points: asNumber(fields.change_points),
    change_type: asText(fields.change_type),
    remark: asText(fields.remark),
    project_code: asText(fields.project_code) || asText(fields.project),
    model_code: asText(fields.model_code),
    model_display_name: asText(fields.model_display_name),
    created_at: formatDateTime(fields.created_at),
    count: isYes(fields._merged) ? asNumber(fields.count) : 0,
    tts_count: asNumber(fields.tts_count),
    tts_points: Math.abs(asNumber(fields.tts_points)),
  }
}

export const isToolboxDay = ({ count, project_code }: PointsLogEntry) =>
  count !== 0 && project_code === 'toolbox'

const knows = (code: string) => Object.hasOwn(pointsLogTitles, code)

/** Models whose versions share a title, by how their codes begin. */
const families = [
  { codes: /^(jimeng|seedance)/, title: '即梦视频' },
  { codes: /^animateanyone/, title: '照片跳舞' },
  { codes: /^liveportrait/, title: '灵动人像' },
]

/** What the service's own remarks stand for. The first that fits counts; without a title the remark is one. */
const remarks: { says: RegExp; title?: string }[] = [
  { says: /^generate_video_prompt/, title: '视频提示词' },
  { says: /^generate_image_prompt/, title: '图片提示词' },
  { says: /积分扣除: vs_/, title: '视频带货' },
  { says: /积分扣除: hn_/, title: '爆款文案' },
  { says: /积分扣除: pn_/, title: 'AI笔记' },
  { says: /积分扣除: ew_/, title: '视频文案提取' },
  { says: /积分扣除: rw_/, title: '视频去水印' },
  { says: /观看激励视频广告奖励|看广告奖励/, title: '看广告奖励' },
  { says: /^cron_task_refund/, title: '任务失败退回' },
  { says: /充值|购买/, title: '积分充值' },
  { says: /退还|退回/, title: '积分退回' },
  { says: /^兑换码/ },
  { says: /^管理员/, title: '管理员调整' },
  { says: /积分扣除:/, title: '积分消费' },
]

const titleOfType = (type: string) => ({ refund: '积分退回', consume: '积分消费' })[type] ?? '积分变动'

/** Internal codes are not for users. */
const isReadable = (remark: string) => /[^\w.-]/.test(remark)

function shorten(remark: string) {
  const characters = [...remark]
  return characters.length > 20 ? `${characters.slice(0, 20).join('')}...` : remark
}

/** What an entry was for, in the user's words. */
export function getPointsLogTitle(entry: PointsLogEntry): string {
  const { change_type: type, remark, project_code: project, model_code: model } = entry
  if (entry.count) return isToolboxDay(entry) ? '工具箱' : 'AI对话'
  if (type === 'ad_reward' || project === 'ad_reward') return '看广告奖励'

  const { model_display_name: name } = entry
  if (type !== 'refund' && name && name !== model) return name
  if (knows(model)) return type === 'refund' ? '积分退回' : pointsLogTitles[model]!
  if (knows(project)) {
    const [, episode] = (project === 'ai_drama' && /AI短剧-(.+?)(?:\s*#|$)/s.exec(remark)) || []
    return episode ? `AI短剧-${episode}` : pointsLogTitles[project]!
  }
  const [drama] = /^AI短剧-(角色定妆照|场景照|分镜视频)?/.exec(remark) ?? []
  if (drama) return drama === 'AI短剧-' ? 'AI短剧' : drama

  const family = families.find(({ codes }) => codes.test(model))
  if (family) return family.title
  if (/观看|奖励/.test(project)) return project
  if (/^(API调用|租户扣点:|租户积分退还:)/.test(remark)) return titleOfType(type)
  const known = remarks.find(({ says }) => says.test(remark))
  if (known) return known.title ?? remark

  if (type === 'reward') return remark.includes('模板贡献奖励') ? shorten(remark) : '模板贡献奖励'
  if (type === 'recharge') return '积分充值'
  if (type === 'refund') return '积分退回'
  if (isReadable(remark)) return shorten(remark)
  return titleOfType(type)
}
