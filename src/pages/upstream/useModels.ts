import { computed, onUnmounted, ref } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { failureText } from '@/service/showFailure'
import { ownNote } from '@/service/session/ownNote'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { onPageLoad } from '@/shell/pages/hooks'
import { readPage, usePagedList } from '@/ui/list/usePagedList'
import { rowsOf } from '@/utils/values'
import { type Model, readField, readModel, type UpstreamForm, type Values, valuesFor } from './schema'

/** Seconds. */
const month = 2_592_000

/** The models of the service, one of which is always chosen, and the fields of that one. */
export function useModels(form: UpstreamForm, asGiven: (change: () => unknown) => unknown) {
  const user = useUserStore()
  const list = usePagedList(async () => readPage(await askService('Upstream.GetModels'), readModel), Infinity)
  /** Why the fields are not there. */
  const failure = ref('')
  const isChosen = ({ model_code }: Model) => model_code === form.model?.model_code

  async function loadFields() {
    const { model } = form
    if (!model) return
    failure.value = ''
    try {
      const { fields } = await askRecord('Upstream.GetSchema', { model_code: model.model_code })
      // The user may have chosen another one.
      if (!isChosen(model)) return
      form.fields = rowsOf(fields).map(readField)
      const { fields: inputs } = form
      asGiven(() => (form.values = valuesFor(inputs, form.values)))
    } catch (error) {
      if (isChosen(model)) failure.value = failureText(error, '') || '加载失败'
    }
  }

  /** What was written for each model waits, for whoever only wants to have a look at another one. */
  const written = ownNote<Record<string, Values | undefined>>('UPSTREAM_WRITTEN', {
    seconds: month,
    isOfPage: true,
  })
  function take(model: Model) {
    const { [model.model_code]: values = {}, ...others } = written.read()
    if (form.model) others[form.model.model_code] = form.values
    written.write(others)
    Object.assign(form, { model, fields: null, values })
  }
  function choose(model: Model) {
    if (isChosen(model)) return
    take(model)
    void loadFields()
  }

  async function load() {
    await list.reload()
    const models = list.items.value
    // Its price may have changed since the last visit.
    const model = models.find(isChosen) ?? models[0]
    if (!model) return
    if (!form.model) take(model)
    if (!isChosen(model)) form.fields = null
    form.model = model
    await loadFields()
  }
  /**
   * At the tap: a model that has another price, or is gone, changes the form, and its user looks again. Answers whether
   * the service has told.
   */
  async function renew() {
    await list.reload()
    const model = list.items.value.find(isChosen)
    if (model) form.model = model
    else await load()
    return !list.hasFailed.value
  }
  onPageLoad(load)
  onUnmounted(events.on('loginSuccess', () => void (list.hasFailed.value && load())))

  const state = computed(() =>
    list.state.value === 'failed' && !user.hasLogin() ? 'signedOut' : list.state.value,
  )
  return { models: list.items, state, load, renew, choose, failure, loadFields }
}
