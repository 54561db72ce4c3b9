import { defineStudio } from '@/studio/studio'
import { uiKit } from '@/utils/uiKit'
import { asText, type Fields, rowsOf } from '@/utils/values'
import { fitting, modelsIn, offerOf } from './offer'
import { fillFrom, findActors, orderForm, orderJob, rolesIn } from './order'

/** Until the user has chosen a length, it is the usual one of the model, or that without a model. */
const form = { ...orderForm, generate_count: 1, duration: 0 }
export const usualLength = 10
const usualOfModel = 5
export type ClassicForm = typeof form

/** Three ways to the same order: what the two pages and the next episode of a series send besides. */
export const kinds = {
  create: () => ({}),
  shortStory: ({ product_name }: ClassicForm) => ({ type: 3, product_name }),
  sequel: ({ product_name }: ClassicForm, episode: Fields) => ({
    type: 3,
    product_name,
    shot_id: episode.shot_id,
  }),
}
export type Kind = keyof typeof kinds

export const offerFor = (form: ClassicForm, answer: unknown, config: Fields) =>
  offerOf(modelsIn(answer), form, config)

/** A model that comes from an earlier video can't be seen without the list, which each tap asks for again. */
const refuseUnseen = () => {
  uiKit.toast('模型列表加载失败，请重试')
  return false
}

/** `config` are the tenant's settings, `episode` the one that goes on. */
export const classicVideo = (kind: Kind, config: () => Fields, episode: () => Fields = () => ({})) =>
  defineStudio({
    form,
    quote: () => ({ method: 'Video.GetModels', body: {}, isPublic: true }),
    takes: {
      query: (form, { data }) => void fillFrom(form, data),
      given(form, { prompt, images, product_name, model_id }) {
        if (prompt) form.prompt = prompt
        if (images.length) form.images = images
        if (product_name) form.product_name = asText(product_name)
        if (model_id) form.video_model = asText(model_id)
      },
    },
    measure: findActors,
    settle(form, _prices, answer) {
      // Until the list is there, nobody knows what a work's model offers.
      if (!answer) return
      form.video_model = fitting(form.video_model, offerFor(form, answer, config()).models)
      const { lengths, ratios } = offerFor(form, answer, config())
      form.duration = fitting(form.duration || usualOfModel, lengths)
      form.aspectRatio = fitting(form.aspectRatio, ratios)
    },
    job(form, _prices, answer) {
      const { prompt, aspectRatio, video_model, duration, generate_count, usage, images } = form
      const offer = offerFor(form, answer, config())
      const model = rowsOf(answer).find(({ id }) => asText(id) === video_model)
      const body = {
        ...kinds[kind](form, episode()),
        prompt,
        aspectRatio,
        model_id: model?.id ?? video_model,
        duration: duration || usualLength,
        quantity: generate_count,
        usage,
        image: images,
        roleIds: rolesIn(form, offer),
      }
      const job = orderJob<ClassicForm>(form, offer, config(), { method: 'Video.Create', body })
      if (!answer && video_model) job.checks.unshift(refuseUnseen)
      // The next episode is found where its series is.
      return kind === 'sequel' ? { ...job, success: { ...job.success, ending: 'page' } } : job
    },
  })
