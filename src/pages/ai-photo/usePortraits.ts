/*
 * Loads the portrait styles and the user's face model, and keeps both as page state. Each visit
 * starts both reads, and a login reads the model again. A page that has just ordered a model puts
 * it in with setModel, which also makes any read still under way void.
 */
import { computed, onUnmounted, ref, shallowRef } from 'vue'
import { apiClient } from '@/service/http'
import { jobState } from '@/service/jobState'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { onPageShow } from '@/shell/pages/hooks'
import { siteConfig } from '@/utils/site'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'

/** The user's face as the service has learned it. */
export interface FaceModel {
  model_id: string
  /** "training", "completed", "failed" or "expired". */
  status: string
}
/**
 * "expired" is passed on before the lookup because the table has only the three states running,
 * done and failed.
 */
const stateOf = (word: unknown) =>
  word === 'expired' ? word : { running: 'training', done: 'completed', failed: 'failed' }[jobState(word)]

export interface PortraitTemplate {
  id: number
  title: string
  image_url: string
  cover: string
  category_id: number
  category_name: string
}

const toTemplate = (record: Fields): PortraitTemplate => ({
  id: asNumber(record.id),
  title: asText(record.title),
  image_url: siteConfig.fullUrl(asText(record.image_url)),
  cover: asText(record.cover),
  category_id: asNumber(record.category_id),
  category_name: asText(record.category_name) || '通用',
})

/** The styles that anyone may see, and the face model of the user, as they are at each visit. */
export function usePortraits() {
  const user = useUserStore()

  const styles = shallowRef<{ categories: { id: number; name: string }[]; templates: PortraitTemplate[] }>()
  const hasFailed = ref(false)
  async function loadStyles() {
    hasFailed.value = false
    const answer = await apiClient.get('AiPhoto.GetTemplates', {}, { silent: true }).catch(() => undefined)
    // A rejected call has become undefined by now, so it ends here just like an answer with
    // another code. Styles from an earlier load stay in place.
    if (answer?.code !== 200) return void (hasFailed.value = true)
    const { categories, templates } = asRecord(answer.data)
    styles.value = {
      categories: rowsOf(categories).map(({ id, name }) => ({ id: asNumber(id), name: asText(name) })),
      templates: rowsOf(templates).map(toTemplate),
    }
  }

  // The model is kept with the token it was read for. When another user signs in, the tokens
  // differ and the model reads as undefined at once, without being cleared.
  const known = shallowRef<{ token: string | null; model: FaceModel | null }>()
  /** Null: there is none. Undefined: nobody knows. */
  const model = computed(() => (known.value?.token === user.TOKEN ? known.value?.model : undefined))
  // Number of the latest read or change. A load takes 1, setModel raises it to 2, and the load's
  // answer finds 1 is not 2 and is dropped.
  let lastRead = 0

  const setModel = (newModel: FaceModel | null) => {
    lastRead++ // An answer that is still on its way is older than this.
    known.value = { token: user.TOKEN, model: newModel }
  }
  async function loadModel() {
    if (!user.hasLogin()) return
    const thisRead = ++lastRead
    const answer = await apiClient.get('AiPhoto.GetMyModel', {}, { silent: true }).catch(() => undefined)
    // A failed read changes nothing: a model known before stays, and an unknown one stays
    // undefined rather than null.
    if (answer?.code !== 200 || thisRead !== lastRead) return
    const { model_id, status } = asRecord(asRecord(answer.data).model)
    // An answer without a model_id means that the user has no model.
    setModel(model_id ? { model_id: asText(model_id), status: stateOf(status) } : null)
  }

  onPageShow(() => {
    void loadStyles()
    void loadModel()
  })
  // Before the login loadModel returned without asking, so it has to run again then. What
  // events.on returns is run at unmount.
  onUnmounted(events.on('loginSuccess', loadModel))

  return { styles, hasFailed, loadStyles, model, loadModel, setModel }
}
