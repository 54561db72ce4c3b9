/*
 * Opens real pages by their routes, feeds each a job in a state that nobody knows, and reads the
 * text it shows. Such a job has to read as running, with no word of an end and no button that
 * would order it again. `pages` lists what to open and how the service wraps the job, `open`
 * mounts a page and hands back a reader of its text, and the two patterns at the end judge that
 * text.
 */
import { getActivePinia } from 'pinia'
import { type App, createApp, h } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { makePage } from '@/shell/pages/page'
import { providePage } from '@/shell/pages/hooks'
import { routes } from '../routes'

// What pages say of a job when the service uses a word for its state that nobody knows, or none.

interface Shown {
  /**
   * The route with its query, as `makePage` takes it.
   */
  page: string
  /** The method that tells of the job, and how it wraps the record. */
  tells: Record<string, (job: object) => unknown>
  /**
   * Fields laid over the common record that `open` builds, such as the project the page filters
   * by.
   */
  job?: object
  /** The field that holds the state. */
  field?: string
  /** Where the page speaks of the job; its other buttons order something new. */
  part?: string
}
const one = (job: object) => job
const rows = (job: object) => ({ list: [job], total: 1 })
const video = { result_url: '', project_code: 'jimeng', model_code: 'jimeng' }

const shots = [{ shot_no: 1, prompt: '海', seconds: 5 }]
/**
 * The shots are given twice, as a field and as JSON within `prompt`. `status` stays "success"
 * while the state under test goes into `film_status`.
 */
const film = { project_code: 'hotcopy', status: 'success', shots, prompt: JSON.stringify({ shots }) }
const allround = { ...film, model_code: 'hotcopy_work' }
const filmPart = { field: 'film_status', part: '.ui-actionbar, .ui-works' }
/**
 * The second method answers with an empty record, so the job is told by the first alone.
 */
const hotcopy = { 'Generate.QueryHotcopyTask': one, 'Generate.QueryHotcopyFilm': () => ({}) }

/**
 * The row with `series` puts a finished picture beside the job in the same group: one finished
 * member must not make the whole group read as done.
 */
const pages: Shown[] = [
  { page: 'pages/works/index?tab=image', tells: { 'Video.History': rows }, job: { project_code: 'banana' } },
  {
    page: 'pages/works/index?tab=image&series',
    tells: {
      'Video.History': (job) => ({ list: [{ ...job, id: 8, status: 'success', result_url: '/a.png' }, job] }),
    },
    job: { project_code: 'medical_process', request_params: { group_id: 'g' } },
  },
  { page: 'pages/works/index?tab=jimeng', tells: { 'Video.History': rows }, job: video },
  { page: 'pages/works/index?tab=music', tells: { 'Music.getHistory': rows } },
  { page: 'pages/works/index?tab=drama', tells: { 'AiDrama.GetList': (job) => rows({ composite: job }) } },
  {
    page: 'pages/works/index?tab=hotcopy',
    tells: { 'Video.History': rows },
    job: film,
    field: 'film_status',
  },
  {
    page: 'pages/works/index?tab=hotcopy_work',
    tells: { 'Video.History': rows },
    job: allround,
    field: 'film_status',
  },
  { page: 'pages/works/share-detail?id=7', tells: { 'Video.Share': rows }, job: video },
  { page: 'pages/works/share-detail?id=7&type=product_note', tells: { 'Tenant.productNoteShare': one } },
  { page: 'pages/works/shot?id=7', tells: { 'Video.Query': one, 'Video.History': rows }, part: '.ui-pic' },
  { page: 'pages/works/role', tells: { 'PromptTemplate.GetPublicList': rows }, part: '.ui-pic' },
  { page: 'pages/works/case-detail?id=7', tells: { 'Case/getDetail': one } },
  { page: 'pages/image/detail?id=7', tells: { 'ImageGenerate/detail': one } },
  { page: 'pages/upstream/create', tells: { 'Upstream.MyTasks': rows }, part: '.ui-work' },
  { page: 'pages/video/videoList', tells: { 'Video.History': rows } },
  { page: 'pages/video/videoEditHistory', tells: { 'VideoEdit.History': rows } },
  { page: 'pages/music/history', tells: { 'Music.getHistory': rows } },
  { page: 'pages/agent/workflow-list', tells: { 'Agent.GetWorkflowList': rows } },
  { page: 'pages/agent/workflow-detail?workflow_id=7', tells: { 'Agent.GetWorkflowDetail': one } },
  { page: 'pages/agent/marketing-master-detail?id=7', tells: { 'MarketingMaster.GetTaskDetail': one } },
  { page: 'pages/geo/history', tells: { 'GEO.GetTaskList': rows } },
  {
    page: 'pages/ai-photo/index',
    tells: { 'AiPhoto.GetMyModel': (job) => ({ model: { model_id: 7, ...job } }) },
    part: '.face-model',
  },
  { page: 'pages/video/hotcopyWorkspace?task_id=t7', tells: hotcopy, job: film, ...filmPart },
  { page: 'pages/video/allroundWorkspace?task_id=t7', tells: hotcopy, job: allround, ...filmPart },
]

let app: App | undefined
afterEach(() => app?.unmount())

/** Opens the page, and answers what it says of the job. */
async function open({ page, tells, job, field = 'status', part = 'main' }: Shown, state: unknown) {
  // A test opens its page several times, while `afterEach` only removes the last one.
  app?.unmount()
  useUserStore().setToken('me')
  // The state comes last, so it wins over a field of the same name in `job`.
  const record = { id: 7, task_id: 't7', created_at: '2027-01-01 08:00:00', ...job, [field]: state }
  const asked = vi.fn()
  // Methods that the row does not name get an empty success, so the page's other requests do not
  // fail.
  serve((method) => {
    const wrap = tells[method]
    if (wrap) asked()
    return success(wrap?.(record) ?? {})
  })
  const live = Object.assign(makePage(page, {}), { shown: true })
  const { default: Page } = await routes[live.route]!.page!()
  const place = document.body.appendChild(document.createElement('div'))
  // The page is provided in the setup of a parent, so that it is there before the setup of `Page`
  // runs.
  app = createApp({ setup: () => (providePage(live), () => h(Page)) }).use(getActivePinia()!)
  app.mount(place)
  await vi.waitFor(() => expect(asked).toHaveBeenCalled())
  // A function, not a text: the page may still be rendering, and each call reads it anew.
  return () => [...place.querySelectorAll(part)].map((node) => node.textContent).join()
}

const runs = /(生成|处理|排队|训练)中|正在生成|取消生成|预计等待/
/**
 * Besides the words for an end, these are the ones on buttons that retry, start at once or
 * download.
 */
const ends = /失败|已完成|就绪|过期|重新|重试|立即|下载/
it.each(pages)(
  '$page says that it runs, and neither that it has ended nor how to pay again',
  async (shown) => {
    // A film without a state was never ordered.
    for (const state of shown.field ? ['resting'] : ['resting', null, undefined]) {
      const text = await open(shown, state)
      // Waits for the words of a running job first; an empty page would pass the next check
      // without proving anything.
      await vi.waitFor(() => expect(text()).toMatch(runs))
      expect(text()).not.toMatch(ends)
    }
    // Shows that `ends` can match in this very part of the page; otherwise a wrong selector would
    // leave the check above without meaning.
    const text = await open(shown, 'failed')
    await vi.waitFor(() => expect(text()).toMatch(ends))
  },
)
