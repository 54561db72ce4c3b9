/*
 * Runs the photo cropping page inside the real page stack, with the service's answers and the
 * photo picker replaced. Each test sets the answers, goes through the page by its visible button
 * texts, and then looks at the picture shown or at the methods sent. Answers that are held back
 * let a test leave the page, or act on it, while a request is still under way.
 */
import { createApp, nextTick } from 'vue'
import { getActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { modal, refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { media } from '@/shell/media'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { handOffs } from '@/shell/pages/handoffs'
import PageStack from '@/shell/screen/PageStack.vue'
import CropPage from './index.vue'

const photo = { path: 'blob:1#/me.png', name: 'me.png', type: 'image/png', size: 7 }
vi.spyOn(media, 'pickImages').mockResolvedValue([photo])
// Every animation counts as finished at once, so code that awaits `finished` goes straight on.
Element.prototype.animate = () => ({ finished: Promise.resolve() }) as unknown as Animation

const crop = 'CertificatePhoto.CropToSize'
const route = '/pages/certificate-photo/index'
const empty = async () => ({ default: () => null })
// Routes are registered without the leading slash that `open` is given, hence the slice here and
// in the comparison with the top page.
pageStack.start({
  'pages/index/index': { tab: 0, page: empty },
  'pages/assistant/index': { page: empty },
  [route.slice(1)]: { page: async () => ({ default: CropPage }) },
})

let view: ReturnType<typeof createApp>
beforeEach(async () => {
  useUserStore().setToken('me')
  useUserStore().setUserInfo({ id: 1, phone: '1', points: 9, productions: 0, level: 0 })
  view = createApp(PageStack).use(getActivePinia()!)
  view.mount(document.body.appendChild(document.createElement('div')))
  // The assistant page lies beneath, so going back from the cropping page has somewhere to land.
  await pageStack.open('/pages/assistant/index')
})
afterEach(() => view.unmount())

type Reply = ShellReply | Promise<ShellReply>
const prices = (one_inch: number) => success({ config: { certificate_photo: { crop: { one_inch } } } })

/** The service's answers by method. */
function answer(own: Record<string, Reply> = {}) {
  const usual: Record<string, Reply> = {
    'Tenant.GetPublicPointsConfig': prices(1),
    'Asset.Upload': success({ url: '/a.png' }),
    [crop]: success({ result_url: '/b.png' }),
  }
  // A test's own answer goes before the usual one, and any other method gets an empty success.
  serve((method) => own[method] ?? usual[method] ?? success())
}
/**
 * An answer that arrives only once `release` is called. The promise runs its callback at once, so
 * `release` is already the real resolver when it is returned.
 */
function held(reply: ShellReply) {
  let release = () => {}
  const wait = new Promise<void>((resolve) => (release = resolve)).then(() => reply)
  return { wait, release }
}

async function tap(text: string) {
  const find = () =>
    [...document.querySelectorAll('button')].find((button) => button.textContent!.includes(text))
  // The button may appear only after a page has loaded, and it is looked up again for the click in
  // case it was drawn anew.
  await vi.waitFor(() => expect(find()).toBeDefined())
  find()!.click()
  await nextTick()
}
/**
 * Goes from opening the page to the tap that submits. The label is a parameter because it differs
 * while an earlier photo is still being made.
 */
async function cropPhoto(button = '开始裁剪') {
  await pageStack.open(route)
  await tap('二寸')
  await tap('点击上传照片')
  // The picked photo arrives asynchronously, so the submit button is tapped only once its preview
  // stands there.
  await vi.waitFor(() => expect(document.querySelector('.ui-well img')).not.toBeNull())
  await tap(button)
}
const shown = () => document.querySelector<HTMLImageElement>('.finished-photos img')?.src

it('a photo that the assistant has asked for stands here, since no list shows it', async () => {
  answer()
  handOffs.write('$createContext', { from: 'assistant', module_code: '', module_title: '' }, route)
  await cropPhoto()
  await vi.waitFor(() => expect(shown()).toMatch(/b\.png$/))
  expect(pageStack.top?.route).toBe(route.slice(1))
})

it('a refused photo costs nothing, and the reason is told', async () => {
  answer({ [crop]: refuse(500, '未检测到人脸') })
  await cropPhoto()
  await vi.waitFor(() =>
    expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '未检测到人脸' })),
  )
  // The chosen photo stays in place after a refusal, and no result is shown.
  expect(document.querySelector('.ui-well img')).not.toBeNull()
  expect(shown()).toBeUndefined()
})

it('whoever leaves before the photo has arrived at the service pays nothing', async () => {
  const upload = held(success({ url: '/a.png' }))
  answer({ 'Asset.Upload': upload.wait })
  await cropPhoto()
  await pageStack.back()
  await nextTick()
  upload.release()
  // Something that must not happen cannot be waited for, so the page gets a short while in which a
  // wrong request would show up.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(sentMethods()).not.toContain(crop)
})

it('whoever leaves while the photo is being made finds it on coming back, and cannot pay twice', async () => {
  const result = held(success({ result_url: '/b.png' }))
  answer({ [crop]: result.wait })
  await cropPhoto()
  // Leaving earlier would be the case of the test above, where nothing has been ordered yet.
  await vi.waitFor(() => expect(sentMethods()).toContain(crop))
  await pageStack.back()
  await cropPhoto('上一张正在裁剪')
  result.release()
  await vi.waitFor(() => expect(shown()).toMatch(/b\.png$/))
  // The second tap, on the button that names the running photo, has sent no second order.
  expect(sentMethods().filter((method) => method === crop)).toHaveLength(1)
})

it('the last photo waits for its owner, and for nobody else', async () => {
  answer()
  await cropPhoto()
  await vi.waitFor(() => expect(shown()).toMatch(/b\.png$/))
  // A change of account while the page stays open must clear the picture at the next update.
  useUserStore().setUserInfo({ id: 2, phone: '2', points: 9, productions: 0, level: 0 })
  await nextTick()
  expect(shown()).toBeUndefined()
})

it('a price that the button has not named is named before anything is paid', async () => {
  const config = held(prices(3))
  answer({ 'Tenant.GetPublicPointsConfig': config.wait })
  // The user declines the price. The dialog's answer is set before the tap, since the question
  // comes as soon as the held prices arrive.
  modal.mockResolvedValueOnce({ confirm: false, text: '' })
  await cropPhoto()
  config.release()
  const content = '本次需要消耗 3 积分，确定提交吗？'
  await vi.waitFor(() => expect(modal).toHaveBeenCalledWith(expect.objectContaining({ content })))
  // The choice of sizes is on the page after the refusal, and only then is the absence of an order
  // checked.
  await vi.waitFor(() => expect(document.body.textContent).toContain('选择裁剪尺寸'))
  expect(sentMethods()).not.toContain(crop)
})
