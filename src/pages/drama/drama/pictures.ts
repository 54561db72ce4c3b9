import { reactive, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { apiClient, ApiError, ModerationError } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { wasCancelled } from '@/shell/failure'
import { useFollowedParts } from '@/studio/workbench/useFollowedParts'
import { uiKit } from '@/utils/uiKit'
import { asText } from '@/utils/values'
import { bailianImageTaskStatus, bailianTextToImage } from './bailian'
import { inTurn, pay } from './charges'
import type { DramaDesk } from './desk'
import { type Drama, type Drawing, hasFailed, isDrawn, type Person, pictureOf, type Place } from './drama'

/** What differs between the photo of a person and the picture of a place. */
interface Kind<Item extends Drawing> {
  type: 'photo' | 'scene'
  items: (drama: Drama) => Item[]
  prompt: (item: Item) => string
  /** For a platform that refuses the first one. */
  neutral: (item: Item) => string
  /** What is checked before it is paid for a second time; answers the scene of the check. */
  checked: (item: Item) => Record<string, unknown>
  scene: string
  /** Whether a refused text stops the picture. */
  isStrict: boolean
  store: string
  nameField: string
  keep: (item: Item, url: string) => void
  words: string
}

const style =
  '【强制要求】超写实真人摄影风格。脸部居中，胸口以上半身构图，面部清晰锐利，皮肤质感真实，光线均匀。浅灰色纯色背景。'
const looksOf = ({ name, prompt }: Person) => `角色名：${name}，${prompt}`
const sceneOf = ({ name, description }: Place) => `场景背景图：${name}。${description}。`
const scenePrompt = (place: Place) =>
  `${sceneOf(place)}真人实拍风格，电影质感，自然光线，竖屏9:16构图。场景完整展示，氛围感强，适合作为视频背景参考。`

const people: Kind<Person> = {
  type: 'photo',
  items: ({ people }) => people,
  prompt: (person) => `${style} 正面直视镜头。${looksOf(person)}`,
  neutral: ({ gender, age }) =>
    `${style} 一位中国${asText(gender) || '女性'}，${asText(age) || 25}岁左右，五官端正`,
  checked: (person) => ({
    prompt: looksOf(person),
    text: looksOf(person),
    images: [person.referenceImage].filter(Boolean),
  }),
  scene: 'AiDrama.characterPhoto',
  isStrict: true,
  store: 'AiDrama.uploadCharacterPhoto',
  nameField: 'character_name',
  keep: (person, url) => Object.assign(person, { photo: url, photoAngles: [] }),
  words: '定妆照',
}
const places: Kind<Place> = {
  type: 'scene',
  items: ({ script }) => script?.locations ?? [],
  prompt: scenePrompt,
  neutral: (place) => `${sceneOf(place)}写实摄影风格。`,
  checked: (place) => ({ prompt: scenePrompt(place), text: scenePrompt(place) }),
  scene: 'AiDrama.locationPhoto',
  isStrict: false,
  store: 'AiDrama.uploadLocationPhoto',
  nameField: 'location_name',
  keep: (place, url) => void (place.image = url),
  words: '场景图',
}

const isPerson = (item: Person | Place): item is Person => 'photo' in item
const kindOf = (item: Person | Place) => (isPerson(item) ? people : places) as Kind<Person | Place>
const keyOf = (item: Person | Place) => `${kindOf(item).type}/${item.name}`

const isRefused = (error: unknown) => /green|inappropriate|check failed/i.test(failureText(error, ''))
export const isTooOften = (reason: string) => /rate.?limit|流控|并发|too many|throttl/i.test(reason)

/** Milliseconds that the platform has for a picture. */
const limit = 120_000
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Makes the pictures of people and places. */
export function usePictures(drama: Drama, desk: DramaDesk) {
  /** On their way to the service. A reload forgets them; the charges know what was paid. */
  const leaving = reactive(new Set<string>())
  const isMakingAll = ref(false)
  const isBusy = (item: Person | Place) => leaving.has(keyOf(item)) || isDrawn(item)
  /** Their turn comes soon: for the user they are being made. */
  const queued = reactive(new Set<string>())
  const isAwaited = (item: Person | Place) => queued.has(keyOf(item)) || isBusy(item)
  const all = () => [...drama.people, ...places.items(drama)]
  /** The record may have been read anew since. */
  const find = (item: Person | Place) => all().find((other) => keyOf(other) === keyOf(item))
  const change = (item: Person | Place, changes: Partial<Drawing>) => {
    const now = find(item)
    if (now) Object.assign(now, changes)
    return now
  }

  async function submit(item: Person | Place) {
    const { checked, scene, isStrict, prompt, neutral } = kindOf(item)
    await apiClient.preModerationCheck(checked(item), scene).catch((error: unknown) => {
      if (isStrict) throw error
      console.warn('[短剧] 场景描述未通过审核', error)
    })
    const id = await bailianTextToImage(prompt(item)).catch((error: unknown) => {
      if (!isRefused(error)) throw error
      return bailianTextToImage(neutral(item))
    })
    const job = { imageTaskId: id, imageTaskStatus: 'RUNNING', _submitTime: Date.now(), _failReason: '' }
    change(item, job)
    void desk.save()
    follow()
  }

  /** Answers false when there is no use in going on with others. */
  async function make(item: Person | Place): Promise<boolean> {
    if (isBusy(item)) return true
    const { type, items, words } = kindOf(item)
    const picture = pictureOf(item)
    leaving.add(keyOf(item))
    try {
      return await inTurn(async () => {
        await desk.readAgain()
        const now = find(item)
        if (!now || isDrawn(now) || pictureOf(now) !== picture) return true
        if (hasFailed(now)) await submit(now)
        else {
          const order = await desk.orderOf({ type, amount: 1, item_id: String(items(drama).indexOf(now)) })
          if (!(await pay(desk.photoPrice(), order, desk, () => submit(now)))) return false
        }
        await desk.save()
        return true
      })
    } catch (error) {
      if (wasCancelled(error)) return false
      if (error instanceof ApiError && error.isLoginExpired) return desk.tellExpired()
      const reason = failureText(error, '请稍后重试')
      if (error instanceof ModerationError)
        dialogs.toast({ title: error.message || '角色描述未通过内容审核，请修改后重试', duration: 2500 })
      else if (isTooOften(reason)) uiKit.toast(`提交太频繁了，请稍等片刻再重试${item.name}`)
      else showFailure(error, '请稍后重试', `${item.name} ${words}提交失败: `)
      // Its points came back, or were never taken: the next try is no free one. Without a network none would succeed.
      return !(error instanceof ApiError && error.originalError)
    } finally {
      leaving.delete(keyOf(item))
    }
  }

  /** Stores the platform's picture, whose own address soon ends. */
  async function ask(item: Person | Place) {
    const { store, nameField, keep, words } = kindOf(item)
    const { status, urls } = await bailianImageTaskStatus(item.imageTaskId)
    const fail = (_failReason: string, told: string) => {
      change(item, { imageTaskStatus: 'FAILED', _failReason, _submitTime: 0 })
      uiKit.toast(`${item.name} ${words}${told}`)
      void desk.save()
    }
    if (status === 'SUCCEEDED' && urls[0]) {
      const body = { task_id: drama.taskId, photo_url: urls[0], [nameField]: item.name }
      const { oss_url } = await askRecord(store, body, { verb: 'post', timeout: 60_000 }).catch(
        (error: unknown) => {
          if (error instanceof ApiError && error.ret) return { oss_url: '' }
          throw error
        },
      )
      if (!asText(oss_url).startsWith('http')) return fail('图片转存失败', '转存失败，请重试')
      const now = change(item, { imageTaskStatus: 'SUCCEEDED', _failReason: '', _submitTime: 0 })
      if (now) keep(now as never, asText(oss_url))
      uiKit.toast(`${item.name} ${words}已生成`)
      return void desk.save()
    }
    if (status === 'FAILED') return fail('生成失败', '生成失败，可点击重试')
    // Only an answer tells that it is not done: nobody knows what happens behind a dead network.
    if (item._submitTime && Date.now() - item._submitTime >= limit) fail('生成超时', '生成超时，请重试')
  }
  const follow = useFollowedParts(
    () => (desk.isRead() ? all().filter(isDrawn) : []),
    (item) => ask(item),
    2000,
  )

  /** One after the other. It ends with the first shortage, and with the page. */
  async function makeEach(items: (Person | Place)[]): Promise<boolean> {
    if (isMakingAll.value) return false
    isMakingAll.value = true
    for (const item of items) if (!pictureOf(item)) queued.add(keyOf(item))
    try {
      for (const item of items) {
        if (desk.hasLeft()) return false
        queued.delete(keyOf(item))
        if (pictureOf(item) || isBusy(item)) continue
        if (!(await make(item))) return false
        await pause(1000)
      }
      return true
    } finally {
      queued.clear()
      isMakingAll.value = false
    }
  }
  async function makeAll() {
    const waiting = all().filter((item) => !pictureOf(item) && !isBusy(item))
    if (!waiting.length) return uiKit.toast('全部资产已就绪')
    if (!(await makeEach(waiting))) return
    const failed = all().filter((item) => !pictureOf(item) && !isBusy(item))
    if (!failed.length) return uiKit.toast('全部资产已提交生成')
    const names = failed.slice(0, 3).map(({ name }) => name)
    const more = failed.length > 3 ? ' 等' : ''
    dialogs.toast({ title: `${failed.length} 项失败：${names.join('、')}${more}，可点重试`, duration: 3000 })
  }
  const makePlaces = () => makeEach(places.items(drama))
  const retryPlaces = () => makeEach(places.items(drama).filter(hasFailed))

  return { isBusy: isAwaited, isMakingAll, make, makeAll, makePlaces, retryPlaces, follow }
}
export type Pictures = ReturnType<typeof usePictures>
