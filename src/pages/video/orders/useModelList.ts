import { watch } from 'vue'
import type { StudioState } from '@/studio/useStudio'
import { uiKit } from '@/utils/uiKit'
import { type ClassicForm, usualLength } from './classic'

/** Tells when the service's models could not be had. One can order all the same, in the usual length. */
export function useModelList(studio: StudioState & { form: ClassicForm }) {
  watch(
    () => studio.isOfferKnown && !studio.quote,
    (isMissing) => {
      if (!isMissing) return
      uiKit.toast('获取模型列表失败')
      studio.form.duration ||= usualLength
    },
    { immediate: true },
  )
}
