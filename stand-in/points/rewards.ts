/*
 * Pays points for daily sign-ins and for finished tasks. Either way the account's rewards are
 * checked first, then the sign-in or claim is noted there, and movePoints books the gain. The
 * progress of a task is not stored: it is counted anew from jobs, ledger and accounts at each
 * request. The status methods and the paying ones use the same day texts, so what is shown as
 * claimable is what can be claimed.
 */
import { asText, dateText, refuse, type ServiceMethods } from '../service'
import { allAccounts, timeOf, type Account } from '../state'
import { movePoints } from './ledger'

/** What an account has collected so far. */
export interface Rewards {
  /** The last sign-in. */
  signin?: { day: string; streak: number; points: number }
  /** Tasks whose points are taken; a daily one with its day. */
  claimed: string[]
}

const oneDay = 86_400_000
/**
 * Keeps the date part, such as 2026-01-01, so that days can be compared as text.
 */
const dayOf = (time: number) => dateText(time).slice(0, 10)

/** By the day of the streak. After the last one, each day earns as much. */
const dayPoints = [5, 5, 10, 10, 15, 15, 50]

/**
 * The moment is a parameter, so past days can be signed too. They must be signed from the oldest
 * on, since only the last sign-in is kept and the streak builds on it.
 */
export function signInFor(account: Account, now: number) {
  const { signin } = account.rewards
  const day = dayOf(now)
  if (signin?.day === day) throw refuse(400, '今天已经签到过了')
  // Only a sign-in of the day before carries the streak on: 6 yesterday becomes 7 today, anything
  // older starts at 1.
  const streak = signin?.day === dayOf(now - oneDay) ? signin.streak + 1 : 1
  // The streak counts from 1 and the list from 0. Day 7 reads index 6 and earns 50; day 8 finds
  // nothing and takes the last entry, again 50.
  const points = dayPoints[streak - 1] ?? dayPoints.at(-1)!
  account.rewards.signin = { day, streak, points }
  movePoints(account, points, { change_type: 'reward', model_display_name: '每日签到' }, now)
  return { streak, points }
}

/** How much of a task was done since a moment. */
type Count = (account: Account, since: number) => number

/**
 * A job knows beforehand when it will be ready, so one that still runs has a readyAt in the future
 * and is left out. A job begun before midnight counts for the day on which it ends.
 */
const finished =
  (type: string): Count =>
  ({ jobs, client }, since) =>
    jobs.filter(
      ({ record, failure, readyAt }) =>
        record.type === type && !failure && readyAt >= since && readyAt <= timeOf(client),
    ).length
const written: Count = ({ ledger }, since) =>
  ledger.filter(({ project_code, at }) => project_code === 'copywriting' && at >= since).length
/** A work is shared once somebody has opened its link. */
const shared: Count = ({ jobs }, since) => jobs.filter(({ sharedAt = -1 }) => sharedAt >= since).length
/**
 * Takes no notice of the moment; its task is done once, for which that moment is 0 anyway.
 */
const invited: Count = (account) => allAccounts.filter(({ inviter }) => inviter === account).length

interface Task {
  task_code: string
  task_name: string
  task_desc: string
  task_type: 'daily' | 'once'
  target_count: number
  reward_points: number
  count: Count
}

const task = (
  [task_code, task_type, target_count, reward_points]: [string, Task['task_type'], number, number],
  task_name: string,
  task_desc: string,
  count: Count,
): Task => ({ task_code, task_type, target_count, reward_points, task_name, task_desc, count })

/**
 * The codes end up in the claimed list of an account. A changed code would open its reward again.
 */
const tasks = [
  task(['image_gen', 'daily', 3, 10], '创作图片', '今天生成 3 张图片', finished('image')),
  task(['video_gen', 'daily', 2, 20], '创作视频', '今天生成 2 条视频', finished('video')),
  task(['copywriting', 'daily', 1, 5], '写一篇文案', '用 AI 写一篇文案', written),
  task(['music_gen', 'daily', 1, 10], '创作歌曲', '今天创作 1 首歌曲', finished('music')),
  task(['share_work', 'daily', 1, 5], '分享作品', '把作品分享给好友', shared),
  task(['first_video', 'once', 1, 20], '第一条视频', '生成第一条视频', finished('video')),
  task(['gen_10_video', 'once', 10, 100], '视频达人', '累计生成 10 条视频', finished('video')),
  task(['gen_10_image', 'once', 10, 50], '图片达人', '累计生成 10 张图片', finished('image')),
  task(['invite_friend', 'once', 1, 50], '邀请好友', '邀请 1 位好友注册', invited),
]

function stateOf(account: Account, now: number, { count, ...task }: Task) {
  const isDaily = task.task_type === 'daily'
  // The offset is written out, so the time zone of the machine does not matter: the day 2026-01-01
  // begins at 16:00 UTC on the day before.
  const midnight = Date.parse(`${dayOf(now)}T00:00+08:00`)
  const completed_count = count(account, isDaily ? midnight : 0)
  // A daily claim carries its day, as in 'image_gen 2026-01-01', and is open again tomorrow. A
  // task done once is claimed by its bare code.
  const claim = isDaily ? `${task.task_code} ${dayOf(now)}` : task.task_code
  const is_claimed = account.rewards.claimed.includes(claim)
  return {
    ...task,
    completed_count,
    is_claimed,
    can_claim: completed_count >= task.target_count && !is_claimed,
    claim,
  }
}

export const rewardMethods: ServiceMethods = {
  'Signin.GetSigninStatus'({ account: { rewards }, now }) {
    const { day, streak, points } = rewards.signin ?? { day: '', streak: 0, points: 0 }
    const isToday = day === dayOf(now)
    // Until today ends, yesterday's streak can still be continued and is shown; an older one shows
    // as 0.
    const goesOn = isToday || day === dayOf(now - oneDay)
    return { streak: goesOn ? streak : 0, today_signed: isToday, today_points: isToday ? points : 0 }
  },
  'Signin.DoSignin'({ account, now }) {
    const { streak, points } = signInFor(account, now)
    // The streak already includes today, so as an index it points at tomorrow: after day 1 it
    // reads the second entry.
    const next = dayPoints[streak] ?? dayPoints.at(-1)
    return { day_number: streak, reward_points: points, reward_desc: `明天签到可得 ${next} 积分`, streak }
  },
  'Signin.GetTaskStatus': ({ account, now }) => ({
    tasks: tasks.map((task) => ({ ...stateOf(account, now, task), claim: undefined })),
  }),
  'Signin.ClaimTaskReward'({ account, body, now }) {
    const wanted = tasks.find(({ task_code }) => task_code === asText(body.task_code))
    if (!wanted) return refuse(404, '任务不存在')
    const { claim, is_claimed, can_claim, reward_points, task_name } = stateOf(account, now, wanted)
    if (is_claimed) return refuse(400, '奖励已领取')
    if (!can_claim) return refuse(400, '任务尚未完成')
    // Noted under the very text that stateOf looks for, which makes the next claim fail.
    account.rewards.claimed.push(claim)
    movePoints(account, reward_points, { change_type: 'reward', model_display_name: task_name })
    return { reward_points }
  },
}

/** Anyone may see what a sign-in brings. */
export const publicRewardMethods = {
  'Signin.GetSigninConfig': () => ({
    config: dayPoints.map((reward_points, index) => ({ day_number: index + 1, reward_points })),
  }),
}
