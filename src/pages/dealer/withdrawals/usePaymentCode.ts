import { computed, onUnmounted, ref } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { showPickFailure } from '@/media/pick/pickFailure'
import { storeKept } from '@/media/upload'
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { wasCancelled } from '@/shell/failure'
import { forgetFile } from '@/shell/files'
import { media } from '@/shell/media'

/**
 * The picture of the code that the money goes to. The newest choice counts from the moment it is made: an older one is
 * neither shown nor used again, whatever becomes of the upload.
 */
export function usePaymentCode() {
  const { withLogin } = useLoginGate()
  /** Handle of the chosen picture. */
  const picture = ref('')
  /** Where it is stored; after a reload, all that is left of it. */
  const address = ref('')
  const code = computed(() => picture.value || address.value)
  const state = ref('')
  let upload = new AbortController()

  const pick = () =>
    withLogin(async () => {
      try {
        const [picked] = await media.pickImages({ count: 1 })
        replace(picked!.path)
        await store()
      } catch (error) {
        if (error instanceof ApiError) showFailure(error, '上传失败，请重试')
        else showPickFailure(error, 'image')
      }
    })

  function replace(path: string) {
    upload.abort()
    upload = new AbortController()
    forgetFile(picture.value)
    picture.value = path
    address.value = ''
  }

  /** Resolves to the address of the chosen code, which is stored once; a failed upload is tried again. */
  async function store(): Promise<string> {
    const chosen = code.value
    const { signal } = upload
    const show = (text: string) => void (chosen === code.value && (state.value = text))
    show('上传中...')
    try {
      const onProgress = (percent: number) => show(`上传中 ${percent}%`)
      const stored = await storeKept(chosen, 'image', { signal, onProgress })
      if (chosen === code.value) address.value = stored
      show('')
      return stored
    } catch (error) {
      if (error instanceof ApiError && error.__moderationBlocked && chosen === code.value) replace('')
      show('上传失败，提现时会重试')
      throw wasCancelled(error) || error instanceof ApiError ? error : new ApiError('收款码上传失败，请重试')
    }
  }
  onUnmounted(() => forgetFile(picture.value))
  return { code, address, state, pick, store }
}
