import type { UploadHandler } from '@/utils/upload'
import type { PriceList } from '@/utils/points'
import type { PromptTemplateItem } from '@/utils/promptTemplates'
import type { Fields } from '@/utils/values'
import type { Check } from './checks'

export type FieldValue = string | number | boolean | string[]

/** What every studio asks for. A studio adds its own fields. */
export interface StudioForm {
  prompt: string
  count: number
}
type FieldOf<Form> = keyof Form & string

/** One generator page, told by its differences. */
export interface Studio<Form extends StudioForm = StudioForm> {
  title: string
  /** The form as a visitor finds it. */
  form: Form
  /**
   * What stands on the page, from top to bottom: "prompt", "media", "templates", "options", or the name of a slot
   * that the page itself fills.
   */
  cards?: string[]
  prompt: PromptBox
  /** A form field may stand here several times, each time with its own `when`. */
  media?: MediaField<Form>[]
  options: OptionRow<Form>[]
  /** Mends what the other choices no longer allow, such as a length that the new model does not offer. */
  adjust?: (form: Form, prices: PriceList) => void
  /** Whose prices the tenant may set. */
  projects?: string[]
  /** Points for one copy. */
  price: number | ((form: Form, prices: PriceList) => number)
  /** The service works out the price for the chosen options; `price` holds until it answers. */
  quote?: { method: string; verb?: 'get' | 'post'; body: (form: Form) => Fields }
  templates?: TemplateStrip<Form>
  remembers?: Preferences<Form>
  /** How the work of another page fills the form; by default its prompt, and its image as the only one. */
  handOff?: {
    /** The template must pass its gate first; by default it then brings only its prompt. */
    gated?: boolean
    fill?: (form: Form, given: Given) => void
  }
  /** Run in this order after the tap; the first that says no ends the submit. */
  checks: Check<Form>[]
  submit: Submit<Form>
  /** Whether an action of a signed-out user is dropped while the login page opens (the usual way), or still runs. */
  signedOut?: 'drop' | 'run'
  /** `clears` names the texts and media that "继续生成" empties; by default the prompt and all media. */
  success?: { title?: string; text?: string; clears?: FieldOf<Form>[] }
  works: { nav: string; tab?: string; refresh?: boolean; delay?: number }
  /** What the assistant hears about a job that it has asked for. */
  result: {
    module_code: string
    module_title: string
    module_icon: string
    query_api?: string
    cost?: boolean
  }
  /** Where the points in the header lead: to their ledger, or to the plans as long as there are none. */
  credit?: 'ledger' | 'plansWhenEmpty'
}

/** All that the other page has left. */
export interface Given extends Fields {
  prompt: string
  image: string
}

export interface PromptBox {
  title: string
  /** Several take turns. */
  placeholder: string | string[]
  limit?: number
  /** The counter warns from this length on. */
  warnFrom?: number
  /** An emptied prompt can be brought back for 3 seconds. */
  undo?: boolean
  polish?: {
    label: string
    /** Asks for the prompt when there is none. */
    missing?: string
    /** Stands before the prompt in the request. */
    instruction: string
    method?: string
    done: string
    /** Where the better text stands in the answer; the first that is not empty counts. */
    answer?: string[]
  }
  quick?: { title: string; prompt: string }[]
  quickTitle?: string
  quickDone?: string
}

export interface MediaField<Form extends StudioForm> {
  field: FieldOf<Form>
  title: string
  note?: string
  hint?: string
  max: number | ((form: Form) => number)
  kind?: 'image' | 'video' | 'any'
  upload?: UploadHandler
  auditScene?: string
  biometric?: { type: 'face' | 'voice'; purpose?: string }
  /** Otherwise the field is hidden and its media are not sent. */
  when?: (form: Form) => boolean
}

export interface Choice {
  value: string | number
  label: string
  /** For the look "model". */
  note?: string
  picture?: string
}

export interface OptionRow<Form extends StudioForm> {
  field: FieldOf<Form>
  title: string
  hint?: string
  look?: 'pill' | 'ratio' | 'model'
  choices: Choice[] | ((form: Form, prices: PriceList) => Choice[])
  when?: (form: Form) => boolean
}

export interface TemplateStrip<Form extends StudioForm> {
  title: string
  empty: string
  /** Parameters of the list call. */
  params: Fields
  /** Cards in the strip; all when not given. */
  shown?: number
  /** "查看全部" stands there when the list is longer. */
  moreFrom?: number
  /** The preview plays the template's video. */
  plays?: boolean
  done: string
  /** What a template brings besides its prompt. */
  fill?: (form: Form, template: PromptTemplateItem) => void
}

export interface Preferences<Form extends StudioForm> {
  /** One record may serve several pages. */
  key: string
  fields: FieldOf<Form>[]
  /** Fields that are no option with choices: whether a stored value is taken. By default any that is not empty. */
  accept?: Partial<Record<FieldOf<Form>, (value: unknown) => boolean>>
}

export interface Submit<Form extends StudioForm> {
  method: string
  verb?: 'get' | 'post'
  /** The request of one copy; what ties the copies together is added to it. */
  body: (job: Job<Form>) => Fields
  loading: string
  /** All copies at once, one after another, or the first now and the rest while the user goes on. */
  copies: 'together' | 'oneByOne' | 'background'
  silent?: boolean
  /** What the user sees when some copies were refused; by default how many. */
  partly?: 'success'
  /** A refused submit can be sent again from the dialog that tells of it. */
  offersRetry?: boolean
  /** A refusal for lack of points opens the popup that sells them. */
  offersPoints?: boolean
}

/** A submit, with the form as it was at the tap. */
export interface Job<Form extends StudioForm> {
  form: Form
  copyPrice: number
  total: number
  /** What a media field holds, as far as the chosen options allow it. */
  media(field: FieldOf<Form>): string[]
}

/** Keeps the types of a studio's own form. */
export const defineStudio = <Form extends StudioForm>(studio: Studio<Form>) => studio

export function mediaOf<Form extends StudioForm>(
  studio: Studio<Form>,
  form: Form,
  field: FieldOf<Form>,
): string[] {
  const settings = studio.media?.find((media) => media.field === field && media.when?.(form) !== false)
  if (!settings) return []
  const urls = form[field] as string[]
  return urls.filter(Boolean).slice(0, maxOf(settings, form))
}

export const maxOf = <Form extends StudioForm>({ max }: MediaField<Form>, form: Form) =>
  typeof max === 'number' ? max : max(form)
