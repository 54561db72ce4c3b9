/*
 * Lets the user bring a model picture, a scene picture or an action video, or type an action as
 * text. The three pickers run through `once` and so share one lock; each then stores the file and
 * hands its stored address to `take` as a list of one, the shape in which the form keeps its
 * choices. `askText` stands apart and returns the text itself.
 */
import { hasPersonConsent } from '@/media/pick/personConsent'
import { useUploading } from '@/media/pick/useUploading'
import { showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { media, type PickedFile } from '@/shell/media'
import { uiKit } from '@/utils/uiKit'
import { type Action, type Asset, ownAction, ownPicture } from './fashionVideo'

const consent = {
  type: 'face' as const,
  purpose: '自定义模特（人像驱动生成）',
  refusal: '需同意人脸信息使用授权后才能上传模特图',
}

function refuseLength({ duration = 0 }: PickedFile) {
  // Rounding comes first: 10.4 seconds pass as 10, while 10.5 count as 11 and are refused. An
  // unknown length counts as 0 and is let through.
  const seconds = Math.round(duration)
  if (seconds > 10) return '参考视频不能超过10秒，请选择更短的视频'
  return seconds > 0 && seconds < 5 && '参考视频至少5秒，请选择更长的视频'
}

/** What the user brings in place of an entry of the catalogue. The asset library shows it, too. */
export function useOwnMedia() {
  const { isBusy, percent, store, cancel } = useUploading(undefined, '')

  let isPicking = false
  /** A second tap opens no second album. */
  async function once(pick: () => Promise<void>) {
    if (isPicking) return
    isPicking = true
    // The lock opens after a failure, too; otherwise one failed pick would block all three
    // pickers.
    await pick().finally(() => (isPicking = false))
  }

  async function takePicture(take: (own: Asset[]) => void, done: string) {
    try {
      const [stored] = await store(await media.pickImages({ count: 1 }), 'image')
      // Nothing stored means nothing taken: the earlier choice stays, without a message.
      if (!stored) return
      take([ownPicture(stored.url)])
      uiKit.toast(done)
    } catch (error) {
      showFailure(error, '选择图片失败')
    }
  }
  const takeModel = (take: (own: Asset[]) => void) =>
    once(async () => {
      if (await hasPersonConsent(consent)) await takePicture(take, '已选择自定义模特')
    })
  const takeScene = (take: (own: Asset[]) => void) => once(() => takePicture(take, '已选择自定义场景'))

  const takeVideo = (take: (own: Action[]) => void) => once(() => pickVideo(take))
  async function pickVideo(take: (own: Action[]) => void) {
    try {
      const file = await media.pickVideo({ refuse: refuseLength })
      const [stored] = await store([file], 'video')
      if (!stored) return
      // An unknown length, or one that rounds to 0, becomes 5, so that the price is reckoned from
      // it and not from the form's duration.
      take([ownAction({ video: stored.url, seconds: Math.round(stored.seconds ?? 0) || 5 })])
      uiKit.toast('已选择参考视频')
    } catch (error) {
      showFailure(error, '选择视频失败')
    }
  }

  /** Asks until there is a text, or the user gives up. Whoever goes back keeps what they have typed. */
  async function askText(typed: string): Promise<string | undefined> {
    const { confirm, isLeft, text } = await dialogs.modal({
      title: '输入自定义动作',
      editable: { placeholder: '描述模特的动作，例如：模特转身微笑', value: typed, limit: 500 },
      confirmText: '确定',
      cancelText: '取消',
    })
    const prompt = text.trim()
    if (prompt && (confirm || isLeft)) return prompt
    if (!confirm) return undefined
    uiKit.toast('请输入动作描述')
    // Confirming a blank text asks again with an empty field.
    return askText('')
  }

  return { isBusy, percent, cancel, takeModel, takeScene, takeVideo, askText }
}
