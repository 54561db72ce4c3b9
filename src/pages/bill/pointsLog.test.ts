/*
 * Checks the title of a points movement, from the raw record to the text shown. Several rows fit
 * more than one rule of getPointsLogTitle, so they also fix the order in which its rules are
 * tried.
 */
import { expect, it } from 'vitest'
import { getPointsLogTitle, readPointsLogEntry } from './pointsLog'

/**
 * Going through readPointsLogEntry covers its fallbacks too, such as `project` standing in for a
 * missing `project_code`, or a count sent as text.
 */
const title = (record: Record<string, unknown>) => getPointsLogTitle(readPointsLogEntry(record))
const spent = { change_type: 'consume' }
const refund = { change_type: 'refund' }
const reward = { change_type: 'reward' }

// A merged entry with count 0 is treated as a single movement. "constructor" must not find a title
// through the prototype of the title table. "购买后退还" fits the remarks for both buying and
// returning, and the earlier one wins. A redemption code stays whole although it is longer than 20
// characters, whereas the free remark of 25 is cut to 20 plus dots. "task_88.retry-2" has only
// code characters, so the kind of movement names it.
it.each([
  // A day's uses.
  [{ ...spent, _merged: true, count: 4, project_code: 'toolbox', model_display_name: '计算器' }, '工具箱'],
  [{ ...spent, _merged: true, count: '12', project_code: 'ai_chat' }, 'AI对话'],
  [{ ...spent, _merged: true, count: 0, project_code: 'banana' }, '生图改图'],
  // By the names and codes that the service sends.
  [{ change_type: 'ad_reward', model_code: 'grok' }, '看广告奖励'],
  [{ ...spent, model_code: 'grok', model_display_name: '带货视频 Pro' }, '带货视频 Pro'],
  [{ ...spent, model_code: 'grok', model_display_name: 'grok' }, '带货视频'],
  [{ ...refund, model_code: 'grok', model_display_name: '带货视频 Pro' }, '积分退回'],
  [{ ...refund, model_code: 'grok-9', project: 'jimeng-2.0-fast' }, '即梦视频 2.0 极速'],
  [{ ...spent, model_code: 'Banana', project_code: 'kling' }, '可灵Kling'],
  [{ ...spent, model_code: 'seedance-9' }, '即梦视频'],
  [{ ...spent, model_code: 'constructor' }, '积分消费'],
  [{ project_code: '观看教程' }, '观看教程'],
  // Episodes and shots of a drama.
  [{ project_code: 'ai_drama', remark: '扣除 AI短剧-归来的设计师 #12' }, 'AI短剧-归来的设计师'],
  [{ project_code: 'ai_drama', remark: 'AI短剧-' }, 'AI短剧'],
  [{ remark: 'AI短剧-场景照 #3' }, 'AI短剧-场景照'],
  [{ remark: 'AI短剧-其他' }, 'AI短剧'],
  // By the service's own remarks.
  [{ ...refund, remark: '租户扣点:充值' }, '积分退回'],
  [{ ...spent, remark: 'API调用 kling' }, '积分消费'],
  [{ change_type: 'recharge', remark: 'API调用 kling' }, '积分变动'],
  [{ ...spent, remark: '积分扣除: pn_20261' }, 'AI笔记'],
  [{ ...spent, remark: '积分扣除: xx_20261' }, '积分消费'],
  [{ remark: '购买后退还' }, '积分充值'],
  [{ remark: '兑换码 2026-SPRING-FESTIVAL-GIFT-888' }, '兑换码 2026-SPRING-FESTIVAL-GIFT-888'],
  [{ remark: '管理员补发活动积分' }, '管理员调整'],
  // By the kind of movement.
  [{ ...spent, remark: 'task_88.retry-2' }, '积分消费'],
  [
    { ...spent, remark: '一二三四五六七八九十一二三四五六七八九十一二三四五' },
    '一二三四五六七八九十一二三四五六七八九十...',
  ],
  [{ change_type: 'recharge', remark: '活动' }, '积分充值'],
  [{ ...refund, remark: '活动' }, '积分退回'],
  [{ ...reward, remark: '来自模板贡献奖励' }, '来自模板贡献奖励'],
  [{ ...reward, remark: '活动' }, '模板贡献奖励'],
  [{ remark: '活动' }, '活动'],
  [{}, '积分变动'],
])('%j is called "%s"', (record, expected) => {
  expect(title(record)).toBe(expected)
})
