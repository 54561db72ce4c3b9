/*
 * Runs saveResult and saveSet against a faked network, service and album, and compares what the
 * user is told with what reaches the album. The address steers each case: as a whole it decides
 * the first download, and the part after "~" decides that of the service's copy. So "broken~ok"
 * fails at its host, asks the service once and saves "copy-ok".
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { modal, refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { device } from '@/shell/device'
import { ShellFailure } from '@/shell/failure'
import { media } from '@/shell/media'
import { net } from '@/shell/net'
import { phone } from '@/shell/phone'
import { saveResult, saveSet } from './saveResult'

const copyText = vi.spyOn(device, 'copyText').mockResolvedValue()
const saveFile = vi.spyOn(media, 'saveFile')
const openAppSettings = vi.spyOn(phone, 'openAppSettings').mockResolvedValue()

/** Words in an address tell what becomes of its download. */
function transfer(url: string) {
  // A failure word wins over a status: "broken~403" rejects here, while its copy "copy-403"
  // arrives with status 403.
  const reason = /timeout|broken/.exec(url)?.[0]
  const reply = reason
    ? Promise.reject(new ShellFailure('download', reason))
    : Promise.resolve({ statusCode: url.includes('403') ? 403 : 200, filePath: url })
  // The handle is the address itself, so the first argument of saveFile shows where a saved file
  // came from.
  return Object.assign(reply, { abort() {} })
}

const at = (name: string) => `https://host.test/${name}`
const link = at('video.mp4')
/** The service's copy keeps what stands behind the "~". */
const copyOf = (url: string) => at(`copy-${url.split('~')[1] ?? ''}`)

beforeEach(() => {
  vi.spyOn(net, 'download').mockImplementation(({ url }) => transfer(url))
  saveFile.mockReset().mockResolvedValue()
  serve((_, body) => success({ data: { url: copyOf((body as { url: string }).url) } }))
})
/**
 * Modals come first and toasts after them, whatever their order in time.
 */
const told = () => [
  ...modal.mock.calls.map(([{ title, content }]) => `${title}：${content}`),
  ...toast.mock.calls.map(([{ title }]) => title),
]
const offer = (reason: string) => [`保存失败：${reason}，您可以复制视频链接后自行下载`, '链接已复制']

// For a video, a timeout or a refusal ends the run without the service. A cover has no such rule,
// so "403~ok" still gets its copy.
it.each([
  { what: 'video', file: 'a.mp4', tells: ['保存成功'], saves: [at('a.mp4')] },
  { what: 'video', file: 'broken~ok', tells: ['保存成功'], saves: [at('copy-ok')], isCopied: true },
  { what: 'video', file: 'timeout', tells: offer('视频较大，下载超时') },
  { what: 'video', file: '403', tells: offer('下载失败，请重试') },
  { what: 'video', file: 'broken~broken', tells: offer('下载失败，请检查网络'), isCopied: true },
  { what: 'video', file: 'broken~403', tells: offer('下载失败，请重试'), isCopied: true },
  { what: 'cover', file: '403~ok', tells: ['封面保存成功'], saves: [at('copy-ok')], isCopied: true },
  { what: 'cover', file: 'timeout~403', tells: offer('封面下载失败'), isCopied: true },
] as const)('the $what "$file" ends in $tells', async ({ what, file, tells, ...row }) => {
  await saveResult(at(file), what, link)
  expect(told()).toEqual(tells)
  expect(saveFile.mock.calls.map(([path]) => path)).toEqual('saves' in row ? row.saves : [])
  expect(sentRequests()).toHaveLength('isCopied' in row ? 1 : 0)
  if (tells.length > 1) expect(copyText).toHaveBeenCalledWith(link)
})

it.each([
  { answer: refuse(500, '该视频已下架'), tells: ['无法保存：该视频已下架'] },
  { answer: success({}), tells: ['无法保存：视频已被限制播放，无法保存'] },
])('what the service cannot take over either: $tells', async ({ answer, tells }) => {
  serve(answer)
  await saveResult(at('broken'), 'video', link)
  expect(told()).toEqual(tells)
})

// Refusals are used up one per try, then the album accepts: the second try in keep makes up for
// one "busy", not for two.
it.each([
  { refuses: ['auth deny'], tells: ['需要相册权限：请在设置中允许访问相册，然后重试'], opensSettings: 1 },
  { refuses: ['wrong format'], tells: offer('视频格式不支持，请尝试其他视频') },
  { refuses: ['cancel'], tells: [] },
  { refuses: ['busy'], tells: ['保存成功'] },
  { refuses: ['busy', 'busy'], tells: offer('保存失败，请重试') },
])('an album that refuses with $refuses', async ({ refuses, tells, opensSettings = 0 }) => {
  for (const reason of refuses) saveFile.mockRejectedValueOnce(new ShellFailure('saveFile', reason))
  await saveResult(at('a.mp4'), 'video', link)
  expect(told()).toEqual(tells)
  expect(openAppSettings).toHaveBeenCalledTimes(opensSettings)
})

// Only the copies are downloaded here, so "2~403" fails and two of three are kept. The lists must
// differ, because saveMissing remembers the leftovers of a list between tests.
it.each([
  { files: ['1~a', '2~403', '3~b'], tells: '已保存 2/3 张' },
  { files: ['1~broken'], tells: '保存失败，请尝试预览图片后长按保存' },
  { files: [], tells: '没有可保存的图片' },
])('a set of $files: $tells', async ({ files, tells }) => {
  await saveSet(files.map(at))
  expect(told()).toEqual([tells])
})
