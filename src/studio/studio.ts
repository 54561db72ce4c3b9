import type { Clip } from '@/media/upload/clips'
import { type PriceList, roundPoints } from '@/points/points'
import type { ExplainedRefusal } from '@/service/explainedRefusals'
import type { Task, TaskRequest } from '@/service/tasks'
import type { Query } from '@/shell/pages'
import { isVideoUrl } from '@/utils/mediaUrl'
import { asText, type Fields } from '@/utils/values'
import type { WorksTarget } from '@/works/openWorks'
import type { Check } from './checks'

/** What a studio asks for. It is kept for a reload, so it holds plain data only. */
export type StudioForm = object
type FieldOf<Form> = keyof Form & string

/** What can be ordered on a page, and for how much. The page itself draws the form. */
export interface Studio<Form extends StudioForm> {
  /** The form as a visitor finds it. */
  form: Form
  /** Whose prices the tenant may set; "all" asks for every project and the tenant's channel at once. */
  projects?: string[] | 'all'
  /** What the service is asked about the price of these options; nothing while there is nothing to ask. */
  quote?: (form: Form) => QuoteRequest | undefined
  /** What a tap orders, worked out from the form alone. `quote` is the service's answer for these very options. */
  job: (form: Form, prices: PriceList, quote?: Fields) => Job<Form>
  /** Mends what the other choices, or the tenant's prices, settings and offers, no longer allow. */
  settle?: (form: Form, prices: PriceList, quote?: Fields) => void
  /** Brings the form in line with the tenant's settings, once they are there or could not be had. Later taps are free. */
  adapt?: (form: Form, prices: PriceList) => void
  /** What an order still lacks that nobody has to choose, such as the length of a clip. Awaited before each submit. */
  measure?: (form: Form) => Promise<unknown>
  /** How the page's address and the work or template of another page fill the form. */
  takes?: {
    /** Words and media, which are ordered alone: the form that the user has left here waits on. */
    query?: (form: Form, query: Query) => void
    /** An option, such as a mode, which also a form that was left here takes. */
    choice?: (form: Form, query: Query) => void
    /** By default the prompt, the images and the clip. */
    given?: (form: Form, given: Given) => void
    /** A template must pass its gate first; by default it then brings only its prompt. */
    gated?: boolean
  }
  remembers?: Memory<Form>
}

export interface QuoteRequest {
  method: string
  verb?: 'get' | 'post'
  body: Fields
  /** Visitors hear the answer, too. */
  isPublic?: boolean
}

/** All that the other page has left. */
export interface Given extends Fields {
  prompt: string
  /** Never a video, which a work made from text brings. */
  image: string
  /** A work that is made again brings all pictures of its order; `image` is the first of them. */
  images: string[]
  /** Media of the user's own order. */
  clips: Clip[]
  sounds: Clip[]
}

export function readGiven(left: Fields): Given {
  const { prompt, image_url, image_urls } = left
  const [image = ''] = [image_url, left.image].map(asText).filter((url) => url && !isVideoUrl(url))
  const images = Array.isArray(image_urls) && image_urls.length ? image_urls.map(asText) : [image]
  const clipsIn = (list: unknown): Clip[] => (Array.isArray(list) ? list : [])
  return {
    ...left,
    prompt: asText(prompt),
    image,
    images: images.filter(Boolean),
    clips: clipsIn(left.clips),
    sounds: clipsIn(left.sounds),
  }
}

function fillUsual(form: StudioForm, { prompt, images, clips }: Given) {
  if (prompt && 'prompt' in form) form.prompt = prompt
  if (images.length && 'images' in form) form.images = images
  if (clips.length && 'clip' in form) form.clip = clips.slice(0, 1)
}

/** Fills a form with what another page has left. */
export function fillFrom<Form extends StudioForm>(left: Fields, form: Form, { takes }: Studio<Form>) {
  const fill = takes?.given ?? fillUsual
  fill(form, readGiven(left))
}

/** Options that come back at the next visit, in this order, each with what is offered for it. */
export interface Memory<Form extends StudioForm> {
  /** One record may serve several pages. */
  key: string
  fields: { [Field in FieldOf<Form>]?: Offered<Form, Form[Field]> }
}
/** The values themselves, or whether any value that is not empty is taken. */
export type Offered<Form, Value> = readonly Value[] | ((form: Form) => readonly Value[]) | true

/** One order, as the form stands. */
export interface Job<Form extends StudioForm = StudioForm> {
  /** Points for one copy. 0 is free; undefined while unknown. */
  price: number | undefined
  /** The price is in creation counts, and not in points. */
  isInCounts?: boolean
  /** Points for all copies, where that is not the sum of them. */
  total?: number
  /** While the price can only be told as "N 积分起": this N. Nobody pays more without being asked. */
  least?: number
  copies?: number
  /** All copies at once (the usual way), or one after another. */
  sends?: 'together' | 'oneByOne'
  /** In this order after the tap: a text stops the submit and is told; a function may ask and tell by itself. */
  checks: (Check | string | false | undefined)[]
  /** A function where something must be done first, such as storing a file; going back aborts it by the signal. */
  request: PaidRequest | ((signal: AbortSignal) => Promise<PaidRequest>)
  /** What covers the page meanwhile. */
  loading?: string
  /**
   * The page is free again once the order has left the phone, and only the button waits for the answer. What the user
   * types meanwhile belongs to the next order.
   */
  leavesPageOpen?: boolean
  success?: Success<Form>
  /** Where the result will be; none when no list shows it. */
  works?: WorksTarget & { delay?: number }
  /** For a job whose answer is the result itself: what it has brought, or why it is nothing. */
  result?: (answer: Fields) => Result | string
  /** What the assistant hears about a job that it has asked for. */
  report?: {
    module_code: string
    module_title: string
    module_icon: string
    /** When the service names none. */
    task_id?: string
    query_api?: string
    /** A function where only the service's answer tells it. */
    cost?: number | ((answer: Fields) => number)
  }
  /** Stands before the service's reason for a refusal, such as "处理失败：". */
  refusal?: string
  /** In place of a reason, where there is none. */
  failed?: string
  /** Refusals that a dialog explains, in place of their own words. */
  explains?: readonly ExplainedRefusal[]
  /** A refused submit can be sent again from the dialog that tells of it. */
  offersRetry?: boolean
}

/** Points for all copies; undefined while unknown. */
export function totalOf({
  price,
  total,
  copies = 1,
}: Pick<Job, 'price' | 'total' | 'copies'>): number | undefined {
  return total ?? (price === undefined ? undefined : roundPoints(price * copies))
}

/** The points that it needs, as far as anybody knows. */
export const pointsOf = (job: Pick<Job, 'price' | 'total' | 'copies' | 'least' | 'isInCounts'>) =>
  job.isInCounts ? 0 : (totalOf(job) ?? job.least)

/** What a job has brought at once. The user gets it wherever they are by then. */
export interface Result {
  /** The page that shows it. It opens at once, unless the success ends on the studio's own page. */
  route: string
  /** Stores it on the phone, where `route` finds it at any time. */
  keep?: () => void
}

export interface PaidRequest extends Omit<TaskRequest, 'onLeave'> {
  /** The works show the copies of one submit as one group. */
  grouped?: boolean
  /** Called as soon as the service has taken the job, wherever the user is by then. */
  onTaken?: (task: Task) => void
}

/** How the user hears that the job was taken. */
export interface Success<Form extends StudioForm> {
  title?: string
  text?: string | ((answer: Fields) => string)
  /** A word beside the popup, or in place of it. */
  toast?: string
  /**
   * "works" leads there after the word; "page" leaves all to the page itself, which gets the answer and shows it. The
   * form stays there, and is paid for again only after a question.
   */
  ending?: 'popup' | 'works' | 'page'
  /** The texts and media that "继续生成" empties; by default the prompt and all lists. */
  clears?: FieldOf<Form>[]
  cleared?: string
  /** In place of "继续生成". */
  again?: string
  /**
   * When some copies were refused: what is said before the numbers of both. A text stands in place of the popup, a
   * function's words beside it.
   */
  partly?: string | ((reason: string) => string)
}

/** Keeps the types of a studio's own form. */
export const defineStudio = <Form extends StudioForm>(studio: Studio<Form>) => studio
