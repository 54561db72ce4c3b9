/*
 * Turns the tenant's settings into what a video form may choose, keeps the form within it, and
 * builds the order from it. `typesIn`, `speedsIn` and `offerOf` are pure functions of form and
 * settings. `settle` applies them in the order type, speed, model, length, since each step narrows
 * the next. `job` works the offer out again from the same form, so what is sent follows the same
 * rules as what was shown.
 */
import { defineStudio } from '@/studio/studio'
import { type Choice } from '@/ui/form/choices'
import { asNumber, asText, type Fields } from '@/utils/values'
import { fitting, lengthsOf, type Offer, twoRatios, usualLengths } from '../video/orders/offer'
import { fillFrom, findActors, orderForm, orderJob, rolesIn } from '../video/orders/order'

/** Kinds of videos, and how fast one is made. */
export const [ordinary, advert, drama] = [1, 2, 3]
export const [slow, fast, pro] = [10, 20, 30]

/**
 * Later keys win, so these three replace whatever `orderForm` holds under the same names.
 */
const form = { ...orderForm, duration: 15, type: ordinary!, video_type: fast! }
export type CreatorForm = typeof form

/**
 * Settings may arrive as text, so "1" counts as on just like 1.
 */
const isOn = (flag: unknown) => asNumber(flag) === 1

/**
 * The ordinary type needs no setting, so the list has at least one choice.
 */
export const typesIn = (config: Fields): Choice<number>[] => [
  { value: ordinary!, label: '常规视频' },
  ...(isOn(config.is_show_ad_video) ? [{ value: advert!, label: '创意广告' }] : []),
  ...(isOn(config.is_show_shot) ? [{ value: drama!, label: '短剧模式' }] : []),
]

/**
 * Also decides which fixed speeds `speedsIn` accepts as known.
 */
const speeds: Record<number, string> = { [fast!]: '快速模式', [slow!]: '慢速模式', [pro!]: 'Pro模式' }

/** The tenant may fix the speed, or leave it to the user. */
export function speedsIn(config: Fields): { usual: number; offered: Choice<number>[] } {
  // Both settings fall back to 1: pro is shown and the user chooses unless the tenant says 0.
  const hasPro = asNumber(config.is_show_pro, 1) !== 0
  const isFixed = asNumber(config.is_user_select, 1) === 0
  const usual = isFixed ? asNumber(config.video_type) : fast!
  const isKnown = usual in speeds
  // A fixed 10 with pro shown offers 10 and 30; a fixed 30 with pro shown offers nothing, as there
  // is nothing left to choose. `usual` still carries the speed then, and `settle` writes it into
  // the form.
  const own = isFixed ? (isKnown && (!hasPro || usual !== pro) ? [usual] : []) : [fast!, slow!]
  const offered = hasPro && (!isFixed || own.length) ? [...own, pro!] : own
  return { usual, offered: offered.map((value) => ({ value, label: speeds[value]! })) }
}

/** Models that some tenants let their users choose, each at its own price. */
const billedModels = {
  pix: { label: 'pix', lengths: [5, 8, 10] },
  runway: { label: 'runway', lengths: [5, 10] },
  pika: { label: 'pika', lengths: [5] },
  veo3_1_fast: { label: 'veo3.1-fast', lengths: [10, 15, 25] },
  veo3_1_pro: { label: 'veo3.1-pro', lengths: [10, 15, 25] },
  sora_2: { label: 'sora-2', lengths: [10, 15] },
}

export function offerOf({ type, video_type, video_model }: CreatorForm, config: Fields): Offer {
  // Billed models exist for ordinary videos alone; with any other type the list stays empty,
  // whatever the settings.
  const isBilled = type === ordinary && isOn(config.model_billing_enable)
  const models = Object.entries(billedModels)
    .filter(([key]) => isBilled && isOn(config[`model_billing_${key}_enable`]))
    .map(([value, { label }]) => ({ value, label }))
  // The form keeps its model name even when no models are offered, so it must not decide the
  // lengths then.
  const model = models.length ? billedModels[video_model as keyof typeof billedModels] : undefined
  const usual = usualLengths(config)
  const isPro = type !== advert && video_type === pro
  // The shorter lengths stay in the list, with the reason why they cannot be picked.
  const long = lengthsOf([10, 15, 25]).map((length) =>
    length.value === 25
      ? { ...length, badge: '热' }
      : { ...length, badge: '', unavailable: 'Pro模式仅支持25秒' },
  )
  return {
    models,
    lengths: model ? lengthsOf(model.lengths) : isPro ? long : usual,
    ratios: twoRatios,
    hasActors: !models.length,
    cost: { type, video_type, video_model },
  }
}

/** `config` are the tenant's settings; nothing until they are there. */
export const creator = (config: () => Fields | undefined) =>
  defineStudio({
    form,
    takes: {
      query(form, { data }) {
        // Only a filled form takes type and product name; a type that reads as 0 leaves the
        // present one.
        const work = fillFrom(form, data)
        if (work)
          Object.assign(form, {
            type: asNumber(work.type) || form.type,
            product_name: asText(work.product_name),
          })
      },
      choice(form, { type, data }) {
        if (!data) form.type = asNumber(type) || form.type
      },
    },
    measure: findActors,
    settle(form) {
      const known = config()
      // Without settings nothing is known to be wrong, so the form stays untouched.
      if (!known) return
      form.type = fitting(form.type, typesIn(known))
      const { usual, offered } = speedsIn(known)
      if (!offered.some(({ value }) => value === form.video_type)) form.video_type = usual
      // Other types keep the model, which is sent with them, too.
      const { models } = offerOf(form, known)
      if (models.length) form.video_model = fitting(form.video_model, models)
      // Asked again because the lengths depend on the model just set: `pika` leaves only 5.
      const { lengths } = offerOf(form, known)
      // Being listed is not enough: at pro speed 15 is in the list but unavailable.
      const isOffered = lengths.some(({ value, unavailable }) => value === form.duration && !unavailable)
      // With models the search starts from the user's own length, otherwise from 15.
      if (!isOffered) form.duration = models.length ? fitting(form.duration, lengths) : fitting(15, lengths)
      form.aspectRatio = fitting(form.aspectRatio, twoRatios)
    },
    job(form) {
      const { prompt, aspectRatio, product_name, duration, usage, type, video_type, video_model, images } =
        form
      const offer = offerOf(form, config() ?? {})
      // Adverts are sent with speed 0, whatever the form holds, and `model_duration` goes along
      // only when no billed models are offered.
      const body = {
        type,
        aspectRatio,
        prompt,
        image_url: '',
        product_name,
        duration,
        usage,
        video_type: type === advert ? 0 : video_type,
        video_model,
        ...(!offer.models.length && { model_duration: 5 }),
        is_notice: 0,
        image: images,
        roleIds: rolesIn(form, offer),
      }
      return orderJob(form, offer, config() ?? {}, { method: 'Generate/generateSora', body })
    },
  })
