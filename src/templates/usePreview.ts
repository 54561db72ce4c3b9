import { shallowRef } from 'vue'
import { countTemplateUse, type PromptTemplateItem } from './promptTemplates'

/** Templates that are looked at before `open` uses them. The service counts each look. */
export function usePreview(open: (template: PromptTemplateItem) => unknown) {
  const previewed = shallowRef<PromptTemplateItem>()

  function preview(template: PromptTemplateItem) {
    previewed.value = template
    countTemplateUse(template)
  }
  function use(template: PromptTemplateItem) {
    previewed.value = undefined
    open(template)
  }
  return { previewed, preview, use }
}
