/*
 * Checks the polling behind a scanned login code: which code is asked about, when it stops and who
 * gets signed in. `openPage` mounts the composable on the top page and runs the show and hide
 * hooks by hand. The served answers depend on `confirmed`, the scene that somebody has scanned,
 * and `asked` records each scene in question.
 */
import { createApp, defineComponent, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { serve, success } from '@/service/http/testing'
import type { ShellReply } from '@/shell/net'
import { pageStack, runHooks } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { useScannedCode } from './useScannedCode'

const [finish, tellProblem] = [vi.fn(), vi.fn()]
let asked: string[] = []
let confirmed = ''
/**
 * Not reset between tests, so no two codes share a scene.
 */
let codes = 0

const sceneOf = (url: string) => new URL(url).searchParams.get('scene_id') ?? ''
/**
 * The scene doubles as the token, so the argument of `finish` tells which code has signed in.
 */
const answerCheck = (scene: string) => success(scene === confirmed ? { status: 'success', token: scene } : {})

function openPage() {
  let scanned!: ReturnType<typeof useScannedCode>
  const page = pageStack.top!
  const view = defineComponent(() => {
    scanned = useScannedCode(finish, tellProblem)
    return () => null
  })
  const host = defineComponent(() => {
    providePage(page)
    return () => h(view)
  })
  const app = createApp(host)
  app.mount(document.createElement('div'))
  runHooks(page, 'show')
  return { ...scanned, leave: () => runHooks(page, 'hide') }
}

beforeEach(async () => {
  vi.useFakeTimers()
  asked = []
  confirmed = ''
  const { net } = await import('@/shell/net')
  serve((method) => {
    if (method === 'Tenant.GetMiniappLoginQrcode')
      return success({ qrcode_url: '/code.png', scene_id: `code ${++codes}` })
    // The handler reads the scene from the address of the latest request, as it takes only the
    // method as an argument.
    const scene = sceneOf(vi.mocked(net.request).mock.lastCall![0].url)
    asked.push(scene)
    return answerCheck(scene)
  })
})
afterEach(() => void vi.useRealTimers())

it('signs in with the newest code only, and asks no more', async () => {
  const { fetchCode } = openPage()
  await vi.advanceTimersByTimeAsync(3000)
  // Without a code the scene is empty, and there is nothing to ask about.
  expect(asked).toEqual([])
  await fetchCode()
  const first = `code ${codes}`
  await vi.advanceTimersByTimeAsync(2000)
  await fetchCode()
  asked = []
  // Somebody scans the code that has just been replaced. It is no longer asked about, so it must
  // sign nobody in.
  confirmed = first
  await vi.advanceTimersByTimeAsync(3000)
  // A set, because only the scenes matter here and not how often they were asked about.
  expect(new Set(asked)).toEqual(new Set([`code ${codes}`]))
  expect(finish).not.toHaveBeenCalled()

  confirmed = `code ${codes}`
  await vi.advanceTimersByTimeAsync(10_000)
  expect(finish).toHaveBeenCalledExactlyOnceWith(confirmed)
})

it('signs nobody in whose answer comes after they have left', async () => {
  const { fetchCode, leave } = openPage()
  let answer!: (reply: ShellReply) => void
  await fetchCode()
  // This reply stays open until `answer` is called, so the page can be left while a check is under
  // way.
  serve(new Promise<ShellReply>((resolve) => (answer = resolve)))
  await vi.advanceTimersByTimeAsync(2000)
  leave()
  answer(success({ logged_in: true, token: 'late' }))
  await vi.advanceTimersByTimeAsync(2000)
  expect(finish).not.toHaveBeenCalled()
})

it('gives up after two minutes and says what to do', async () => {
  const { fetchCode, picture } = openPage()
  await fetchCode()
  // One second short of the two minutes; the next three seconds cross the limit and leave time for
  // another check.
  await vi.advanceTimersByTimeAsync(119_000)
  expect(tellProblem).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(3000)
  expect(tellProblem).toHaveBeenCalledExactlyOnceWith('登录超时，请重新获取二维码')
  expect(picture.value).toBe('')
})
