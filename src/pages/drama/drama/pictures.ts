import { reactive, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { apiClient, ApiError, hasLoginEnded, ModerationError, saysNo } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { wasCancelled } from '@/shell/failure'
import { asking } from '@/studio/workbench/asking'
import type { Consent } from '@/studio/workbench/consent'
import { useFollowedParts } from '@/studio/workbench/useFollowedParts'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { asText } from '@/utils/values'
import { bailianImageTaskStatus, bailianTextToImage } from './bailian'
import type { DramaDesk } from './desk'
import { type Drama, isSameScript } from './drama'
import {
  drawingsOf,
  hasFailed,
  isDrawn,
  type Job,
  keyOf,
  partAt,
  type Person,
  pictureOf,
  type Place,
  replacedBy,
} from './parts'
import { unpaidPictures } from './prices'

/** What differs between the photo of a person and the picture of a place. */
interface Kind<Item extends Person | Place> {
  type: 'photo' | 'scene'
  items: (drama: Drama) => Item[]
  prompt: (item: Item) => string
  /** For a platform that refuses the first one, each milder than the one before. */
  neutral: (item: Item) => string[]
  /** What is checked before it is paid for a second time; answers the scene of the check. */
  checked: (item: Item) => Record<string, unknown>
  scene: string
  /** Whether a refused text stops the picture. */
  isStrict: boolean
  store: string
  nameField: string
  /** What changes with a new picture. */
  changes: (url: string) => Partial<Item>
  words: string
}

const style =
  '【强制要求】超写实真人摄影风格。脸部居中，胸口以上半身构图，面部清晰锐利，皮肤质感真实，光线均匀。浅灰色纯色背景。'
const looksOf = ({ name, prompt }: Person) => `${name && `角色名：${name}，`}${prompt}`
const scenePrompt = ({ name, description }: Place) =>
  `场景背景图：${name}。${description}。真人实拍风格，电影质感，自然光线，竖屏9:16构图。场景完整展示，氛围感强，适合作为视频背景参考。`

const people: Kind<Person> = {
  type: 'photo',
  items: ({ people }) => people,
  prompt: (person) => `${style} 正面直视镜头。${looksOf(person)}`,
  neutral: ({ gender, age }) => [
    `${style} 一位中国${asText(gender) || '女性'}，${asText(age) || 25}岁左右，五官端正`,
  ],
  checked: (person) => ({
    prompt: looksOf(person),
    text: looksOf(person),
    images: [person.referenceImage].filter(Boolean),
  }),
  scene: 'AiDrama.characterPhoto',
  isStrict: true,
  store: 'AiDrama.UploadCharacterPhoto',
  nameField: 'character_name',
  changes: (photo) => ({ photo, photoAngles: [] }),
  words: '定妆照',
}
const places: Kind<Place> = {
  type: 'scene',
  items: ({ script }) => script?.locations ?? [],
  prompt: scenePrompt,
  neutral: ({ name, description, type }) =>
    [`${name}。${description}`, name, `${type === '外景' ? type : '内景'}，没有人物`].map(
      (words) => `场景背景图：${words}。写实摄影风格。`,
    ),
  checked: (place) => ({ prompt: scenePrompt(place), text: scenePrompt(place) }),
  scene: 'AiDrama.locationPhoto',
  isStrict: false,
  store: 'AiDrama.uploadLocationPhoto',
  nameField: 'location_name',
  changes: (image) => ({ image }),
  words: '场景图',
}

const isPerson = (item: Person | Place): item is Person => 'photo' in item
const kindOf = (item: Person | Place) => (isPerson(item) ? people : places) as Kind<Person | Place>

const isRefused = (error: unknown) => /green|inappropriate|check failed/i.test(failureText(error, ''))
export const isTooOften = (reason: string) => /rate.?limit|流控|并发|too many|throttl/i.test(reason)

async function draw([words, ...milder]: string[]): Promise<string> {
  return bailianTextToImage(words!).catch((error: unknown) => {
    if (!isRefused(error) || !milder.length) throw error
    return draw(milder)
  })
}

/** Milliseconds that the platform has for a picture. */
const limit = 120_000
const storeAttempts = 30

/** Makes the pictures of people and places. */
export function usePictures(drama: Drama, desk: DramaDesk) {
  const all = () => drawingsOf(drama)
  const keysOf = (items: (Person | Place)[]) => items.map((item) => keyOf(drama, item))
  const find = (key: string) => partAt(drama, key) as Person | Place | undefined

  /** Their turn comes soon: for the user they are being made. */
  const queued = reactive(new Set<string>())
  const isMakingAll = ref(false)
  const isBusy = (item: Person | Place) => desk.isBusy(item) || queued.has(keyOf(drama, item))
  const waiting = () => all().filter((item) => !pictureOf(item) && !isBusy(item))

  async function submit(item: Person | Place, version: Drama): Promise<Job[]> {
    const { checked, scene, isStrict, prompt, neutral } = kindOf(item)
    const check = (shown: Person | Place) => apiClient.preModerationCheck(checked(shown), scene)
    let shown = item
    await check(item).catch(async (error: unknown) => {
      if (!isStrict) return console.warn('[短剧] 场景描述未通过审核', error)
      if (!(error instanceof ModerationError)) throw error
      // The user can change only the description: a name that is refused is left out.
      shown = { ...item, name: '' }
      await check(shown)
    })
    const imageTaskId = await draw([prompt(shown), ...neutral(item)])
    const news = { imageTaskId, imageTaskStatus: 'RUNNING', _submitTime: Date.now(), _failReason: '' }
    return [{ key: keyOf(version, item), news }]
  }

  /** Answers false when there is no use in going on with others. */
  async function makeOne(item: Person | Place, consent?: Consent): Promise<boolean> {
    if (isBusy(item)) return true
    const { type, items, words } = kindOf(item)
    const key = keyOf(drama, item)
    try {
      return await desk.order({
        items: [item],
        step: 1,
        price: ([one]) => (hasFailed(one!) ? 0 : desk.photoPrice()),
        charge: ([one], version) => ({ type, amount: 1, item_id: String(items(version).indexOf(one!)) }),
        submit: ([one], version) => submit(one!, version),
        consent,
      })
    } catch (error) {
      if (wasCancelled(error)) return false
      if (hasLoginEnded(error)) return desk.tellExpired()
      const reason = failureText(error, '请稍后重试')
      const now = find(key)
      if (now && error instanceof ModerationError) now._failReason = '内容未通过审核'
      if (error instanceof ModerationError)
        dialogs.toast({ title: error.message || '角色描述未通过内容审核，请修改后重试', duration: 2500 })
      else if (isTooOften(reason)) uiKit.toast(`提交太频繁了，请稍等片刻再重试${item.name}`)
      else showFailure(error, '请稍后重试', `${item.name} ${words}提交失败: `)
      // Its points came back, or were never taken: the next try is no free one. Without a network none would succeed.
      return !(error instanceof ApiError && error.originalError)
    }
  }

  /** How often a busy service has not stored a picture, by its job. */
  const misses: Record<string, number> = {}
  /** Stores the platform's picture, whose own address soon ends. */
  async function ask(key: string) {
    const item = find(key)
    if (!item) return
    const { imageTaskId, name, _submitTime } = item
    const { store, nameField, changes, words } = kindOf(item)
    /** The record may have been read anew since. */
    function end(news: Partial<Person | Place>, told: string) {
      const now = find(key)
      if (now?.imageTaskId !== imageTaskId) return
      Object.assign(now, { _submitTime: 0, _failReason: '', ...news })
      uiKit.toast(`${name} ${words}${told}`)
      void desk.save()
    }
    const fail = (_failReason: string, told: string) => end({ imageTaskStatus: 'FAILED', _failReason }, told)
    const { state, urls } = await bailianImageTaskStatus(imageTaskId)
    if (state === 'done' && urls[0]) {
      const body = { task_id: drama.taskId, photo_url: urls[0], [nameField]: name }
      const { oss_url } = await askRecord(store, body, { verb: 'post', timeout: 60_000 }).catch(
        (error: unknown) => {
          if (error instanceof ApiError && error.ret) misses[imageTaskId] = (misses[imageTaskId] ?? 0) + 1
          if (saysNo(error) || misses[imageTaskId] === storeAttempts) return { oss_url: '' }
          throw error
        },
      )
      const url = asText(oss_url)
      const made = { ...replacedBy(url, find(key) ?? item), ...changes(url) }
      if (url.startsWith('http')) end({ imageTaskStatus: 'SUCCEEDED', ...made }, '已生成')
      else fail('图片转存失败', '转存失败，请重试')
    } else if (state === 'failed') fail('生成失败', '生成失败，可点击重试')
    // Only an answer tells that it is not done: nobody knows what happens behind a dead network.
    else if (_submitTime && Date.now() - _submitTime >= limit) fail('生成超时', '生成超时，请重试')
  }
  useFollowedParts(() => (desk.isRead() ? keysOf(all().filter(isDrawn)) : []), ask, 2000)

  /** One after the other. It ends with the first shortage, and with the page. */
  async function makeEach(items: (Person | Place)[]): Promise<boolean> {
    if (isMakingAll.value) return false
    isMakingAll.value = true
    const { script } = drama
    const cost = () => desk.photoPrice() * unpaidPictures(items).length
    const consent = { points: cost() }
    const keys = keysOf(items)
    keys.forEach((key) => queued.add(key))
    try {
      await desk.readMoney()
      if (!(await asking(() => desk.mayPay(cost(), consent)))) return false
      for (const key of keys) {
        if (desk.hasLeft() || !isSameScript(script, drama.script)) return false
        queued.delete(key)
        const item = find(key)
        if (!item || pictureOf(item) || isBusy(item)) continue
        const isAnyPrice = consent.points === Infinity
        if (!(await makeOne(item, isAnyPrice ? { ...consent } : undefined))) return false
        await pause(1000)
      }
      return true
    } catch (error) {
      if (wasCancelled(error)) return false
      throw error
    } finally {
      queued.clear()
      isMakingAll.value = false
    }
  }
  async function makeAll() {
    if (isMakingAll.value) return
    const items = waiting()
    if (items.length && !(await makeEach(items))) return
    const failed = waiting()
    if (!failed.length) return uiKit.toast('全部资产已提交生成')
    const names = failed.slice(0, 3).map(({ name }) => name)
    const more = failed.length > 3 ? ' 等' : ''
    dialogs.toast({ title: `${failed.length} 项失败：${names.join('、')}${more}，可点重试`, duration: 3000 })
  }
  const waitingPlaces = () => waiting().filter((item) => !isPerson(item))
  const makePlaces = () => makeEach(waitingPlaces())
  const retryPlaces = () => makeEach(waitingPlaces().filter(hasFailed))

  return {
    isBusy,
    waiting,
    isMakingAll,
    make: (item: Person | Place) => makeOne(item),
    makeAll,
    makePlaces,
    retryPlaces,
  }
}
export type Pictures = ReturnType<typeof usePictures>
