/*
 * Loads the works that a view of the list shows. The first row of listSources that fits the view
 * names the histories to ask for; loadRequest turns the records of each into works, and loadWorks
 * merges them by key, lets the row arrange them and sorts them by time. A history that fails is
 * tolerated as long as another needed one brought works. The stages of a picture series are joined
 * on the way, so a view gets one work for them.
 */
import { askRecord } from '@/service/askService'
import { asNumber, type Fields, rowsOf } from '@/utils/values'
import { isBlocked } from '@/works/failures'
import { normalizeWorkItem, toComicWork, toDramaWork, toMusicWork, toProductNoteWork } from '@/works/readWork'
import { digitalHumanProjects, type GenerationTask, paramsOf, readTask, type WorkItem } from '@/works/records'
import { isCompletedLater, withRefused } from '@/works/series'
import { tabWith, type WorksView } from './tabs'

/** One history of the service. */
interface ListRequest {
  method: string
  params: Fields
  /** Completes a record whose kind has a form of its own. */
  read?: (task: GenerationTask) => void
  /** Works that are listed elsewhere. */
  keep?: (task: GenerationTask) => boolean
  /** The list is complete enough without these. */
  isExtra?: boolean
}

interface ListSource {
  shows: (view: WorksView) => boolean
  requests: (view: WorksView) => ListRequest[]
  arrange?: (works: WorkItem[]) => WorkItem[]
}

const stageSeriesProjects = ['medical_process', 'slim_process']
const isStage = (task: GenerationTask) => stageSeriesProjects.includes(task.project_code)

/** Notes come from a history of their own. */
const isImageProject = (project: string) => project !== 'product_note' && tabWith(project) === 'image'
const imageTabModels =
  /^(gpt[_-]image|(nano-)?banana|Banana|wan2\.7-image-pro|wanx|seedream|design|imitate|inpaint|handhold|tryon|video_sales|kling-image-[23]\.[01])/

/**
 * The two article projects are ruled out first, whatever their model. "seedream-4.0" would
 * otherwise pass, as the pattern looks only at how the code begins.
 */
const isOnImageTab = (task: GenerationTask) =>
  !['article', 'article_image'].includes(task.project_code) &&
  (isImageProject(task.project_code) || imageTabModels.test(task.model_code))

/** Projects that "全部" leaves to their own tabs and kinds. */
const listedElsewhere = new Set([
  ...digitalHumanProjects,
  ...stageSeriesProjects,
  ...'gpt_image banana wanxiang_image design imitate inpaint handhold tryon product_note'.split(' '),
  ...'video_sales video_edit drama article_image article'.split(' '),
])

/** Texts made by small tools are no works. */
const isWork = (task: GenerationTask) => {
  // A transcript is dropped only when its type is ai_tool, remove_watermark whatever its type.
  const model = task.model || task.model_code
  return model !== 'remove_watermark' && !(task.type === 'ai_tool' && model === 'transcript')
}

/**
 * One large page is asked for and no second one follows, so 9999 is the most that a history can
 * bring. The given params come last and could replace these.
 */
const history = (params: Fields, keep?: ListRequest['keep']): ListRequest => ({
  method: 'Video.History',
  params: { page: 1, per_page: 9999, ...params },
  keep,
})
/**
 * Being extra keeps comics out of the decision whether loading has failed. The view for comics
 * alone switches this off, because there they are all there is.
 */
const comics = (per_page: number): ListRequest => ({
  method: 'AiComic.History',
  params: { page: 1, per_page },
  read: toComicWork,
  isExtra: true,
})
const songs: ListRequest = {
  method: 'App.Music.getHistory',
  params: { page: 1, page_size: 9999 },
  read: toMusicWork,
}
const dramas: ListRequest = {
  method: 'AiDrama.GetList',
  params: { page: 1, page_size: 9999 },
  read: toDramaWork,
}
const notes: ListRequest = {
  method: 'Tenant.productNoteHistory',
  params: { page: 1, per_page: 9999, type: 'image' },
  read: toProductNoteWork,
}

/**
 * For a tab that is not listed here, such as digital_human, the type is undefined.
 */
const mediaTypes: Record<string, string> = { works: 'video', image: 'image' }

/** Where the works of a view come from. The first row that fits counts. */
export const listSources: ListSource[] = [
  { shows: ({ nav }) => nav === 'music', requests: () => [songs] },
  { shows: ({ nav }) => nav === 'drama', requests: () => [dramas] },
  { shows: ({ kind }) => kind === 'product_note', requests: () => [notes] },
  { shows: ({ kind }) => kind === 'comic', requests: () => [{ ...comics(9999), isExtra: false }] },
  {
    // Has to stay below the rows for product_note and comic: those kinds have histories of their
    // own, and this row would catch them too.
    shows: ({ kind }) => kind !== '',
    requests: ({ nav, kind }) => [history({ type: mediaTypes[nav], project: kind })],
    arrange: groupStageWorks,
  },
  {
    shows: ({ nav }) => nav === 'image',
    requests: () => [history({ type: 'image' }, isOnImageTab), notes],
    arrange: groupStageWorks,
  },
  {
    shows: ({ nav }) => nav === 'digital_human',
    // Sends one request for each project. A work that comes back more than once is merged in
    // loadWorks.
    requests: () => digitalHumanProjects.map((project) => history({ project })),
  },
  {
    // Must remain the last row. It fits every view, which is why loadWorks can rely on finding a
    // source.
    shows: () => true,
    requests: () => [
      comics(20),
      history({ type: 'video' }, ({ project_code }) => !listedElsewhere.has(project_code)),
    ],
  },
]

/** The stages of one before-and-after series become one work. */
export function groupStageWorks(works: WorkItem[]): WorkItem[] {
  const series = new Map<unknown, WorkItem[]>()
  for (const work of works.filter(isStage)) {
    // A stage without a group_id becomes a series of its own under its key, so unrelated stages
    // are not thrown together.
    const group = paramsOf(work).group_id || work.key
    series.set(group, [...(series.get(group) ?? []), work])
  }
  const others = works.filter((work) => !isStage(work))
  return [
    ...others,
    ...[...series].map(([group, stages]) => toSeries(withRefused(stages), `series ${group}`)),
  ]
}

const stagePlace = (stage: WorkItem) => asNumber(paramsOf(stage).batch_index)

/**
 * Needs at least one stage. The series takes its fields from a lead stage and overrides a few:
 * stages 1 (success) and 2 (processing) give a pending work that shows the picture of stage 1.
 */
export function toSeries(stages: WorkItem[], key: string): WorkItem {
  const sorted = [...stages].sort((one, other) => stagePlace(one) - stagePlace(other))
  const visible = sorted.filter((stage) => !isBlocked(stage))
  const finished = visible.find(({ status, result_url }) => status === 'success' && result_url)
  // A blocked stage leads only when all of them are blocked, and then the series counts as blocked
  // too.
  const lead = finished ?? visible[0] ?? sorted[0]!
  // The order of the checks below matters: with one stage failed and one still processing the
  // series is pending, so nothing is ordered again while a picture is being made.
  const has = (...wanted: WorkItem['status'][]) => sorted.some(({ status }) => wanted.includes(status))
  return {
    ...lead,
    key,
    model_code: 'gpt-image-2',
    // Whoever reads "failed" orders all of them once more.
    status:
      has('pending', 'processing') || isCompletedLater(sorted)
        ? 'pending'
        : has('failed')
          ? 'failed'
          : 'success',
    time: Math.max(...sorted.map(({ time }) => time)),
    _groupItems: sorted,
  }
}

/** Reading thousands of records at once would keep a tap waiting. */
const recordsAtOnce = 1000
const letTapsThrough = () => new Promise((resolve) => setTimeout(resolve))

async function loadRequest({ method, params, read, keep }: ListRequest): Promise<WorkItem[]> {
  const { list } = await askRecord(method, params, { timeout: 300_000 })
  const works: WorkItem[] = []
  for (const [place, record] of rowsOf(list).entries()) {
    // With 2500 records this pauses before numbers 0, 1000 and 2000.
    if (place % recordsAtOnce === 0) await letTapsThrough()
    const task = readTask(record)
    // Changes the task in place, so it must run before isWork, keep and normalizeWorkItem look at
    // the fields.
    read?.(task)
    if (isWork(task) && (keep?.(task) ?? true)) works.push(normalizeWorkItem(task, place))
  }
  return works
}

/**
 * Sorts the given array itself and returns it; no copy is made.
 */
export const newestFirst = (works: WorkItem[]) => works.sort((one, other) => other.time - one.time)

/** The works of a view, the newest first. `isPartial`: some could not be loaded; `isBad`: their user must hear of it. */
export async function loadWorks(view: WorksView) {
  const source = listSources.find(({ shows }) => shows(view))!
  const requests = source.requests(view)
  // Waits for all of them, so one refusal does not discard what the others bring. The answers keep
  // the order of the requests, which lets the next line pair them by index.
  const answers = await Promise.allSettled(requests.map(loadRequest))
  const needed = answers.filter((_, index) => !requests[index]!.isExtra)
  const failures = needed.filter(isRejected)
  // If the notes fail but the image history has works, those are shown and isBad is set. If the
  // image history is empty, the first failure is thrown, since an empty list would look like
  // having no works.
  if (failures.length && !worksOf(needed).length) throw failures[0]!.reason

  // Histories overlap.
  const unique = [...new Map(worksOf(answers).map((work) => [work.key, work])).values()]
  const works = newestFirst(source.arrange?.(unique) ?? unique)
  await letTapsThrough()
  return { works, isPartial: answers.some(isRejected), isBad: failures.length > 0 }
}

const worksOf = (answers: PromiseSettledResult<WorkItem[]>[]) =>
  answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))
const isRejected = (answer: PromiseSettledResult<unknown>): answer is PromiseRejectedResult =>
  answer.status === 'rejected'
