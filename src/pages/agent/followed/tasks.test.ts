/*
 * Checks how raw records become followed tasks and how their state is shown, then what the two
 * orders cost and demand. Most cases go through `read` first, so they also cover how the service's
 * own status words are mapped before steps, labels and progress are worked out.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { marketingMaster, productVideo } from './orders'
import { isRunning, progressText, stateOf, stepMark, type TaskKind, taskKinds } from './tasks'

const { workflow, marketing } = taskKinds
/**
 * Reads a record with little more than a status, so the other fields must cope with missing
 * values.
 */
const taskIn = (kind: TaskKind, status: string) => kind.read({ id: 7, status })
/** ✓ is done, ● is being worked on, ○ is still to come. */
const marks: Record<string, string> = { done: '✓', active: '●' }
/**
 * For "script" in a workflow, fetching and extracting come earlier, script is the present state,
 * and two steps follow: "✓✓●○○".
 */
const stepsIn = (kind: TaskKind, status: string) =>
  kind.steps.map(({ state }) => marks[stepMark(kind, taskIn(kind, status), state)] ?? '○').join('')

// "pending" is a state but no step, so nothing is marked. "failed" is left out of the order and
// "paused" is unknown: both get place -1, before every step. "paused" still counts as running.
describe('a followed task', () => {
  it.each([
    { kind: workflow, status: 'pending', steps: '○○○○○', label: '等待中', runs: true },
    { kind: workflow, status: 'fetching', steps: '●○○○○', label: '抓取中', runs: true },
    { kind: workflow, status: 'script', steps: '✓✓●○○', label: '生成脚本中', runs: true },
    { kind: workflow, status: 'generating', steps: '✓✓✓●○', label: '生成中', runs: true },
    { kind: workflow, status: 'completed', steps: '✓✓✓✓✓', label: '已完成', runs: false },
    { kind: workflow, status: 'failed', steps: '○○○○○', label: '失败', runs: false },
    { kind: workflow, status: 'paused', steps: '○○○○○', label: '处理中', runs: true },
    { kind: workflow, status: 'SUCCEEDED', steps: '✓✓✓✓✓', label: '已完成', runs: false },
    { kind: marketing, status: 'pending', steps: '○○○', label: '等待中', runs: true },
    { kind: marketing, status: 'submitted', steps: '●○○', label: '已提交', runs: true },
    { kind: marketing, status: 'completed', steps: '✓✓✓', label: '已完成', runs: false },
    { kind: marketing, status: 'paused', steps: '○○○', label: '处理中', runs: true },
  ])('of $kind.words.list shows $steps while it is $status', ({ kind, status, steps, label, runs }) => {
    expect(stepsIn(kind, status)).toBe(steps)
    expect(stateOf(kind, taskIn(kind, status).status).label).toBe(label)
    expect(isRunning(taskIn(kind, status))).toBe(runs)
  })

  // "extracting" is the second of five steps, hence "2 / 5". Where no step is active the label of
  // the state stands in, except for a completed task, which has its own line.
  it.each([
    { status: 'extracting', line: 'AI提取卖点 · 2 / 5' },
    { status: 'pending', line: '等待中' },
    { status: 'paused', line: '处理中' },
    { status: 'completed', line: '视频已生成' },
    { status: 'failed', line: '失败' },
  ])('says "$line" above the buttons while it is $status', ({ status, line }) => {
    expect(progressText(workflow, taskIn(workflow, status))).toBe(line)
  })

  it('never seems to go back while it runs', () => {
    // The two ends are taken out, as they carry no `percent`; the rest keep the order in which
    // they are declared.
    const { completed, failed, ...running } = workflow.states
    const shares = Object.values(running).map(({ percent }) => percent)
    // Sorted as a copy, because `sort` works in place and would make both sides the same. The
    // shares are 10, 30, 55, 70 and 80.
    expect(shares).toEqual([...shares].sort((one, other) => one - other))
    expect([completed, failed]).not.toContainEqual(expect.objectContaining({ percent: expect.anything() }))
  })

  // A string is parsed as JSON. Text that does not parse, and JSON that is no list, give no points
  // instead of an error; the number 3 becomes "3".
  it.each([
    { sent: '["补水","不黏腻"]', points: ['补水', '不黏腻'] },
    { sent: ['补水', 3], points: ['补水', '3'] },
    { sent: '{"first":"补水"}', points: [] },
    { sent: '补水', points: [] },
    { sent: '', points: [] },
  ])('reads the selling points $sent', ({ sent, points }) => {
    expect(workflow.read({ selling_points: sent }).yields.extracting).toEqual(points)
  })

  it('finds its video by either name', () => {
    expect(workflow.read({ videoResultUrl: 'a.mp4' }).video).toBe('a.mp4')
    expect(workflow.read({ video_result_url: 'a.mp4' }).video).toBe('a.mp4')
  })
})

describe('the order of', () => {
  const prices = priceList({})
  // A passed check is false and `hasPoints` is no string, so the strings left are the faults that
  // the form itself causes.
  const faultsOf = (checks: unknown[]) => checks.filter((check) => typeof check === 'string')

  it.each([
    { given: 'a picture alone', form: { productImage: ['serum'] }, faults: [] },
    { given: 'blanks', form: { productUrl: '  ' }, faults: ['请输入商品链接或上传商品图片'] },
  ])('a product video is free, and needs a link or a picture: $given', ({ form, faults }) => {
    // The row comes last in the spread and replaces only the fields it names.
    const { price, checks, request } = productVideo.job({ ...productVideo.form, ...form }, prices)
    expect({ price, faults: faultsOf(checks) }).toEqual({ price: 0, faults })
    expect(request).toMatchObject({ body: { platform: 'taobao', style: 'grass' } })
  })

  it.each([
    { missing: 'nothing', form: {}, faults: 0 },
    { missing: 'its name', form: { productName: ' ' }, faults: 1 },
    { missing: 'its picture', form: { productImage: [] }, faults: 1 },
  ])('a marketing video costs 10 points, and lacks $missing', ({ form, faults }) => {
    // Complete but for the optional model, so each row takes away one required thing. A name of
    // one blank is trimmed and counts as missing.
    const full = { productName: '咖啡杯', productImage: ['cup'], modelImage: [] }
    const { price, checks, request } = marketingMaster.job({ ...full, ...form }, prices)
    expect(price).toBe(10)
    expect(faultsOf(checks)).toHaveLength(faults)
    expect(request).toMatchObject({ body: { model_img_url: '' } })
  })
})
