import { defineStore } from 'pinia'
import { computed, onUnmounted, reactive, ref, shallowRef, toRefs } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { saveToAlbum } from '@/media/download/saveToAlbum'
import { uploadFile } from '@/media/upload'
import { fileMark } from '@/media/upload/fileMark'
import { agreesTo } from '@/points/agreesTo'
import { offerPlans } from '@/points/offerPlans'
import { loadPrices, priceList } from '@/points/points'
import { ApiError, mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { ShellFailure } from '@/shell/failure'
import { pageStack } from '@/shell/pages'
import { onPageLoad, onPageShow, usePage } from '@/shell/pages/hooks'
import { orderBook } from '@/studio/orderBook'
import { pageNav } from '@/utils/page'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asText, type Fields } from '@/utils/values'
import type { CertificateTool } from './tools'
import { usePhotoForm } from './usePhotoForm'

const week = 604_800
const mostPhotos = 20

interface FinishedPhoto {
  url: string
  /** The photo and the options that it was made from. */
  order: string
}

/** Outlives the pages, so that a user who comes back finds the photo, or that it is still being made. */
const useCertificates = defineStore('certificates', () => {
  const idle = { isBusy: false, changes: 0 }
  return { tools: reactive({ crop: { ...idle }, background: { ...idle } }) }
})

/** From the user's photo to a finished one. No list of works shows it, so the phone remembers the last ones. */
export function useCertificate(tool: CertificateTool) {
  const page = usePage()
  const { withLogin } = useLoginGate()

  const { photo, choice, pick } = usePhotoForm(tool.usualChoice)

  const prices = shallowRef(priceList({}, false))
  const price = computed(() => prices.value.price(['certificate_photo', ...tool.price], tool.usualPrice))
  /** The tenant's price could not be had, and may be higher than the usual one. */
  const isGuessed = ref(false)
  const priceText = computed(() => `消耗 ${price.value} 积分${isGuessed.value ? '起' : ''}`)
  async function readPrice() {
    const list = await loadPrices(['certificate_photo'])
    if (list.isKnown) prices.value = list
    isGuessed.value = !list.isKnown
  }
  onPageShow(readPrice)

  const { isBusy, changes } = toRefs(useCertificates().tools[tool.name])
  /** The newest first. */
  const note = ownNote<{ photos: FinishedPhoto[] }>(`CERTIFICATE_${tool.name}`, {
    seconds: week,
    isOfPage: true,
  })
  note.follow(() => changes.value++)
  const finished = computed(() => {
    void changes.value
    return note.read().photos ?? []
  })

  const leaving = new AbortController()
  onUnmounted(() => leaving.abort())

  /** The same photo gets another address each time it is picked. */
  const orderOf = (options: Fields) => ({ photo: fileMark(photo.value), ...options })
  /** The address of the finished photo that these options would make again. */
  function madeFrom(options: Fields) {
    const wanted = JSON.stringify(orderOf(options))
    return photo.value ? finished.value.find(({ order }) => order === wanted)?.url : undefined
  }

  /**
   * Makes one photo, and stays busy until `show` has shown it. Resolves to its address, or to nothing when there is
   * none; the user then knows why.
   */
  async function make(options: Fields, show?: (url: string) => Promise<void>): Promise<string | undefined> {
    if (isBusy.value) return undefined
    isBusy.value = true
    const order = orderOf(options)
    try {
      const picked = photo.value
      if (!(await agreesToPrice()) || !(await book.mayGo(order))) return undefined
      const image = await uploadFile(picked, 'image', { signal: leaving.signal })
      const onLeave = () => {
        if (leaving.signal.aborted) throw new ShellFailure('certificate', 'cancel')
      }
      const request = { method: tool.method, body: { image, ...options }, onLeave }
      const { answer } = await book.send(request, order)
      events.emit('points:changed')
      const url = siteConfig.fullUrl(asText(answer.result_url))
      if (!url) {
        book.leave(order)('sent')
        throw new ApiError(tool.failed, { isAnswerLost: true })
      }
      const made = { url, order: JSON.stringify(order) }
      note.change(({ photos = [] }) => ({ photos: [made, ...photos].slice(0, mostPhotos) }))
      changes.value++
      await show?.(url)
      return url
    } catch (error) {
      if (isShortOfPoints(error)) void offerPlans({}, price.value)
      else if (mayHaveRun(error) && book.has(order)) void book.tellLost(tellLost)
      else showFailure(error, tool.failed)
      return undefined
    } finally {
      isBusy.value = false
    }
  }

  /** The tenant may have raised the price since the button has named it. */
  async function agreesToPrice() {
    const told = price.value
    await readPrice()
    return !leaving.signal.aborted && agreesTo(isGuessed.value ? undefined : price.value, told)
  }

  const book = orderBook(tool.method)
  onPageLoad(() => void book.tellLost(tellLost))
  async function tellLost() {
    const { confirm } = await dialogs.modal({
      title: '没有收到照片',
      content: '网络中断，照片可能已经做好。请先查看积分明细：没有扣除积分，可以重试；已扣除，请联系客服。',
      confirmText: '查看积分',
      cancelText: '关闭',
    })
    if (confirm) openLedger()
  }
  const openLedger = () => pageNav.open(`/pages/bill/point?returnPage=${encodeURIComponent(page.route)}`)

  const preview = (url: string) => dialogs.previewImages({ urls: [url] })
  const save = (url: string) => saveToAlbum(url, tool.saving)

  const isOnTop = () => pageStack.top?.id === page.id
  function tellDone() {
    if (isOnTop()) uiKit.toast(tool.done, 'success')
    else dialogs.toast({ title: `${tool.done}，可在「${tool.page}」中保存`, duration: 3000 })
  }

  /** What can be done with a finished photo. Not asked above another page. */
  async function offer(url?: string) {
    if (!url) return uiKit.toast('没有可保存的图片')
    if (!isOnTop()) return undefined
    const items = [
      { text: '预览图片', icon: 'ri-eye-line' },
      { text: '保存到相册', icon: 'ri-download-2-line' },
    ]
    return [preview, save][await dialogs.actionSheet({ items })]?.(url)
  }

  return {
    photo,
    choice,
    pick,
    priceText,
    finished,
    isBusy,
    madeFrom,
    make,
    tellDone,
    offer,
    preview,
    save,
    withLogin,
    openLedger,
  }
}
