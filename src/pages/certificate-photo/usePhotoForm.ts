import { reactive, toRefs, watch } from 'vue'
import { showPickFailure } from '@/media/pick/pickFailure'
import { fileOf, handleOf } from '@/shell/files'
import { keptFiles } from '@/shell/keptFiles'
import { media, type PickedFile } from '@/shell/media'
import { onPageLoad, usePage } from '@/shell/pages/hooks'
import { useKeptForm } from '@/ui/form/useKeptForm'

/** The user's photo and the size or colour chosen for it. Both wait for the next visit. */
export function usePhotoForm(usualChoice: string) {
  /** `copy` names the file that a reload brings the photo back from. */
  const form = reactive({ photo: '', name: '', copy: '', choice: usualChoice })
  const kept = useKeptForm(form, usePage().route)
  onPageLoad(() => void (kept.restore() || kept.takeUp()))

  watch(
    () => form.copy,
    async (copy) => {
      const content = copy && !form.photo && (await keptFiles.read(copy))
      if (content && copy === form.copy)
        form.photo = handleOf(new File([content], form.name, { type: content.type }))
    },
  )

  async function pick() {
    try {
      const [{ path, name }] = (await media.pickImages({ count: 1 })) as [PickedFile]
      Object.assign(form, { photo: path, name, copy: '' })
      const file = fileOf(path)
      const copy = file && (await keptFiles.write(file))
      if (copy && form.photo === path) form.copy = copy
    } catch (error) {
      showPickFailure(error, 'image')
    }
  }
  const { photo, choice } = toRefs(form)
  return { photo, choice, pick }
}
