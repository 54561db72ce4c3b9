/*
 * Runs useAvatars inside a small mounted app against a fake service, and watches which avatar the
 * shared form ends up with. Tests change the form, the listed ids or the service's answers, let
 * the requests and watchers settle, and then read the choice. Each test begins signed in, on the
 * public tab, after one visit that has loaded the lists.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type App, createApp, defineComponent, h, reactive } from 'vue'
import { refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { pageStack, runHooks } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { avatarOfOrder, type AvatarTab, type DigitalHumanAvatar } from './avatars'
import { kinds } from './kinds'
import { type Avatars, useAvatars } from './useAvatars'

/**
 * Reactive, because useAvatars watches it; it outlives the single tests and is reset before each.
 */
const form = reactive({ tab: 'public' as AvatarTab, avatar: null as DigitalHumanAvatar | null })
let avatars: Avatars
let app: App
/** What the service lists; the third one is not ready for this user. */
let ids: number[]
let hasFailed: boolean
let preparation: ReturnType<typeof success>

/**
 * Real time, long enough for the fake answers and the watchers that follow them.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20))
/**
 * Lists are loaded when the page is shown, so this stands for coming back to it.
 */
async function visit() {
  runHooks(pageStack.top!, 'show')
  await settled()
}

beforeEach(async () => {
  useUserStore().setToken('token')
  Object.assign(form, { tab: 'public', avatar: null })
  ids = [1, 2, 3]
  hasFailed = false
  // The answer is worked out at each request, so a test can change ids, hasFailed or preparation
  // between two visits.
  serve((method) => {
    if (method.endsWith('ensureProAvatarClone')) return preparation
    if (hasFailed) return refuse(500, '繁忙')
    const isPublic = method.endsWith('getProPublicAvatars')
    // Both of the user's own tabs list 11 and 12. can_use comes as a number or as text, and both
    // forms have to be understood.
    const list = (isPublic ? ids : [11, 12]).map((id) => ({
      id,
      is_platform: isPublic ? 1 : 0,
      video_url: `/${id}.mp4`,
      can_use: id === 3 ? 0 : '1',
    }))
    return success({ list })
  })
  const Strip = defineComponent(() => {
    avatars = useAvatars(form, kinds.pro.avatars)
    return () => null
  })
  // The page is provided by a parent, since a component cannot inject what it provides itself.
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () => h(Strip)
    },
  })
  app.mount(document.createElement('div'))
  await visit()
})
// Stops the watchers, which would otherwise go on changing the shared form in the next test.
afterEach(() => app.unmount())

// An order knows the face but no id. One found in the open tab or among the user's own takes that
// avatar's id; a video found nowhere gives way to the first of the list, while a photo stays with
// its empty id.
it.each([
  { of: 'the platform', face: { video_url: '/2.mp4' }, finds: ['public', 2] },
  { of: 'their own', face: { video_url: '/12.mp4' }, finds: ['my', 12] },
  { of: 'nobody any more', face: { video_url: '/99.mp4' }, finds: ['public', 1] },
  { of: 'a photo', face: { image_url: '/me.jpg' }, finds: ['liveportrait', ''] },
])('an earlier order brings back the avatar of $of', async ({ face, finds }) => {
  Object.assign(form, { tab: 'image_url' in face ? 'liveportrait' : 'public', avatar: avatarOfOrder(face) })
  await visit()
  expect([form.tab, chosen()]).toEqual(finds)
  // Another one can be tried, and the first one chosen again.
  avatars.choose(avatars.items.at(-1)!)
  // The ordered photo is in no list, so it has to be kept apart to remain on offer once another is
  // chosen.
  await settled()
  expect(avatars.items.some(({ id }) => id === finds[1])).toBe(true)
})

const chosen = () => form.avatar?.id
const choose = (id: number) => avatars.choose(avatars.items.find((avatar) => avatar.id === id)!)

it('a choice stays for as long as that avatar exists', async () => {
  expect(chosen()).toBe(1)
  choose(2)
  // Avatar 2 is now last, which shows that the choice follows the id and not the place in the
  // list.
  ids = [9, 3, 2]
  await visit()
  expect(chosen()).toBe(2)
  // A failed reload proves nothing about the avatar, so the choice and the list on show stay.
  hasFailed = true
  await visit()
  expect([chosen(), avatars.state]).toEqual([2, 'ready'])
  hasFailed = false
  // Now 2 is really gone, and the first of the new list takes its place.
  ids = [9, 3]
  await visit()
  expect(chosen()).toBe(9)
})

it('each tab begins with its first avatar, and whoever signs in anew finds their choice again', async () => {
  Object.assign(form, { tab: 'my', avatar: null })
  await settled()
  expect(chosen()).toBe(11)
  choose(12)
  // Signing out empties the user's own lists but leaves the form's avatar alone, which is why 12
  // is chosen again after the new token.
  useUserStore().clearUserInfo()
  await settled()
  expect([avatars.items, avatars.state]).toEqual([[], 'empty'])
  useUserStore().setToken('new token')
  await settled()
  expect([chosen(), avatars.items.length]).toEqual([12, 2])
})

it('a platform avatar that is not ready is prepared once, and stays chosen when it is', async () => {
  // 202 marks avatar 3 as awaited, so choosing it again after 1 sends no second request.
  preparation = success({ ret: 202 })
  choose(3)
  await settled()
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '形象同步中，请稍候再试' }))
  choose(1)
  choose(3)
  await settled()
  const asked = () => sentMethods().filter((method) => method.endsWith('ensureProAvatarClone'))
  expect(asked()).toHaveLength(1)

  // The reloaded list no longer carries that mark, so the next tap asks again. With 200 the public
  // list is loaded once more, and 3 stays chosen by its id.
  await visit()
  preparation = success({ ret: 200 })
  choose(3)
  await settled()
  expect(asked()).toHaveLength(2)
  expect(chosen()).toBe(3)
})

it.each([
  { when: 'the user has chosen nothing since', taps: [], left: 12 },
  { when: 'the user has chosen another', taps: [11], left: 11 },
])('a new avatar that comes late is chosen when $when', async ({ taps, left }) => {
  Object.assign(form, { tab: 'my', avatar: null })
  await settled()
  avatars.awaitNew()
  // A tap ends the waiting, so the late avatar leaves that choice alone. Without one, 12 replaces
  // 11, which was chosen merely for being first.
  for (const id of taps) choose(id)
  // The id is passed as text although the list has numbers; the two must count as the same.
  avatars.takeNew((await avatars.find('my', '12'))!)
  expect(chosen()).toBe(left)
})
