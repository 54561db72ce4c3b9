/*
 * Loads a studio's templates when the caller asks and copies a chosen one into the form both
 * share. `use` closes the preview at once, but fills, confirms and counts only when the check
 * calls back.
 */
import { ref, shallowRef } from 'vue'
import { checkTemplate } from '@/utils/templateCheck'
import { countTemplateUse, loadTemplates, type PromptTemplateItem } from '@/utils/promptTemplates'
import { uiKit } from '@/utils/uiKit'
import type { StudioForm, TemplateStrip } from './studio'

/** The ready-made templates of a studio. */
export function useTemplates<Form extends StudioForm>(strip: TemplateStrip<Form> | undefined, form: Form) {
  const templates = shallowRef<PromptTemplateItem[]>([])
  const isLoading = ref(true)
  const preview = shallowRef<PromptTemplateItem>()

  async function load() {
    if (!strip) return
    // A failed request leaves an empty list, so loading still ends.
    templates.value = await loadTemplates(strip.params).catch(() => [])
    isLoading.value = false
  }

  /** Fills the form once the template's gate lets it pass. */
  function use(template: PromptTemplateItem) {
    preview.value = undefined
    void checkTemplate(template, () => {
      if (template.prompt) form.prompt = template.prompt
      // Runs after the prompt is set, so a strip's own `fill` can replace it.
      strip?.fill?.(form, template)
      uiKit.toast(strip?.done ?? '已填入模板提示词')
      countTemplateUse(template)
    })
  }
  return { templates, isLoading, preview, load, use }
}
