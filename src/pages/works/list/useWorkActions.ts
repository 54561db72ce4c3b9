/*
 * Carries out what a user chooses to do with a work. Choices go through act, which turns away most
 * actions on blocked works, ignores a repeated tap and then calls the handler from one table;
 * openMenu only adds the choice from a sheet. Handlers that lead to another page leave the data
 * for it before opening it. Those that change or query the work on the service reload the list
 * afterwards, so that it shows the service's state.
 */
import { askRecord, askService } from '@/service/askService'
import { mayHaveRun, saysNo } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { confirmDeletion, dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { type HandOffs, handOffs } from '@/shell/pages/handoffs'
import { storage } from '@/shell/storage'
import { copyText } from '@/utils/copyText'
import { isVideoUrl } from '@/utils/mediaUrl'
import { openPage } from '@/utils/page'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText } from '@/utils/values'
import { isBlocked, isBlockedByService } from '@/works/failures'
import { hasStoryboard } from '@/works/film'
import { deletionOf } from '@/works/kinds'
import { makeFilmAgain } from '@/works/makeFilmAgain'
import {
  downloadUrl,
  firstText,
  isAllroundPlanning,
  isAllroundWork,
  isFilm,
  paramsOf,
  type WorkItem,
} from '@/works/records'
import { remakeOf } from '@/works/remake'
import { endSeries, isRefusedPicture, picturesOf } from '@/works/series'
import { lossOf } from '@/works/states'
import { askAbout } from '@/works/useFollowedWorks'
import { sheetRows, type WorkAction } from '../parts/buttons'
import { openComplaint } from '../parts/complaint'
import { type Downloads, saveWork } from '../parts/saveWork'
import { shareWork } from '../parts/share'
import type { WorksList } from './useWorksList'

/**
 * The value is written before the page opens, so it is there when the page starts. The type
 * parameter ties the value to the name it is stored under.
 */
function openWith<Name extends keyof HandOffs>(route: string, name: Name, value: HandOffs[Name]) {
  handOffs.write(name, value, route)
  openPage(route)
}

const taskOf = (work: WorkItem) => asText(work.task_id) || asText(paramsOf(work).task_id)

function openFilmWorkbench(work: WorkItem) {
  const task = taskOf(work)
  if (!task) return uiKit.toast('缺少任务信息')
  const query = `?task_id=${encodeURIComponent(task)}`
  // This workspace gets the task in its address alone; the other one gets it as a hand-off as
  // well.
  if (isAllroundWork(work)) return openPage(`/pages/video/allroundWorkspace${query}`)
  openWith(`/pages/video/hotcopyWorkspace${query}`, '$hotcopyTaskId', task)
}

function openWorkbench(work: WorkItem) {
  // An all-round film can be opened in any status once its planning is over. Other works must have
  // reached success.
  if (isAllroundPlanning(work)) uiKit.toast('AI 正在排分镜，约 30 秒~1 分钟，请稍后刷新')
  else if (!isAllroundWork(work) && work.status !== 'success') uiKit.toast('拆解还没完成，暂时无法进入制作台')
  else openFilmWorkbench(work)
}

/** The task tells more of a film than the list. */
async function remakeFilm(work: WorkItem) {
  if (!isAllroundWork(work)) return makeFilmAgain(work)
  try {
    const { shots, plan_total, film_image_roles, film_facts } = await withLoading('加载中...', () =>
      askRecord('Generate.QueryHotcopyTask', { task_id: taskOf(work) }),
    )
    // The four fields just loaded replace those of the list's record; everything else is kept from
    // it.
    makeFilmAgain({ ...work, shots, plan_total, film_image_roles, film_facts })
  } catch (error) {
    // A cancelled request ends silently, as there is no failure to tell of.
    if (!wasCancelled(error)) showFailure(error, '加载失败，请重试')
  }
}

/** Opens the page that made the work, with what its order had brought. An unfinished film goes on where it stands. */
function remake(work: WorkItem) {
  const params = paramsOf(work)
  const { items } = asRecord(params.film_shots)
  const hasShots = Array.isArray(items) && items.length > 0
  // These four states mean that there is no film to make again. A film with "failed" and a known
  // task goes on in its workbench, while one with "pending" counts as having a film and goes to
  // remakeFilm. Without a task, the unfinished one is treated like other works below.
  const hasFilm = isFilm(work) && !['', 'draft', 'failed', 'needs_check'].includes(work.film_status)
  if ((isFilm(work) || hasShots) && !hasFilm && taskOf(work)) return openFilmWorkbench(work)
  if (hasFilm) return remakeFilm(work)
  const { route, left } = remakeOf(work)
  if (!route) return uiKit.toast('暂不支持该功能')
  // An unfinished drama is passed on as a task in storage. A finished one goes on to the hand-off
  // below, like other kinds of works.
  if (work.project_code === 'drama' && ['draft', 'failed'].includes(work.status)) {
    // Its studio need not ask which one to go on with.
    storage.set('drama_active_task', { task_id: work.task_id, isChosen: true })
    storage.remove('drama_skip_restore')
    return openPage(route)
  }
  openWith(route, '$remakeData', left)
}

function uploadTemplate(work: WorkItem) {
  const result = downloadUrl(work)
  if (!result) return uiKit.toast('暂无成品可上传')
  openWith('/pages/prompt/upload', '$uploadTplData', {
    prompt: firstText(paramsOf(work), 'script_text', 'prompt', 'video_prompt', 'content', 'text'),
    mediaUrl: siteConfig.fullUrl(result),
    mediaType: isVideoUrl(result) ? 'video' : 'image',
  })
}

/** Without a work: a complaint about anything. */
export const complain = (work?: WorkItem) =>
  openComplaint(
    work && {
      workId: asText(work.task_id) || asText(work.id),
      model: work.project_code || work.model_code,
      isBlocked: isBlockedByService(work),
    },
  )

/** All that a user can do with a work, from its card, its menu or its preview. */
export function useWorkActions(
  list: WorksList,
  preview: { open(work: WorkItem): unknown; close(): void },
  downloads: () => Downloads | null | undefined,
) {
  const config = useWebConfigStore()
  // Holds the actions that are still running. Card, menu and preview share it when they use the
  // result of the same call.
  const busy = new Set<string>()

  const download = (work: WorkItem) =>
    saveWork(work, downloads(), isFilm(work) ? '成片还未生成完成' : '暂无可下载的文件')

  /** The stages of a series are records of their own. */
  async function remove(work: WorkItem) {
    if (!(await confirmDeletion(`${lossOf(work)}删除后不可恢复，确定删除？`))) return
    // Pictures noted as refused are added to a series without coming from the history, so no
    // deletion is sent for them.
    const parts = (work._groupItems ?? [work]).filter((part) => !isRefusedPicture(part))
    uiKit.loading('删除中...')
    // Each record is deleted by a request of its own, and some may fail while others succeed. All
    // answers are awaited before anything is reported.
    const answers = await Promise.allSettled(
      parts.map((part) => {
        const { method, params } = deletionOf(part)
        return askService(method, params, { verb: 'post' })
      }),
    )
    uiKit.hideLoading()
    // picturesOf can say more than there are records. With 6 expected and 4 here, 2 are missing,
    // and endSeries gets 5 as soon as one deletion has succeeded. For a single work nothing is
    // missing.
    const missing = work._groupItems ? picturesOf(parts) - parts.length : 0
    if (missing && answers.some(({ status }) => status === 'fulfilled'))
      endSeries(paramsOf(work).group_id, picturesOf(parts) - 1)
    const refusals = answers.flatMap((answer) => (answer.status === 'rejected' ? [answer.reason] : []))
    // A request may have been carried out although its answer was lost. That counts as a change,
    // so the user is sent to the list and not told that it failed.
    const isUnknown = refusals.some(mayHaveRun)
    // Of 6 records with 2 clear refusals, 4 are gone: the message says so and the work stays until
    // the list is reloaded. Only when nothing was refused is it taken out right away.
    const hasChanged = refusals.length < parts.length || isUnknown
    if (!hasChanged) showFailure(refusals[0], '删除失败')
    else if (isUnknown) uiKit.toast('没有收到结果，请在列表中查看是否已删除')
    else if (refusals.length)
      uiKit.toast(`已删除 ${parts.length - refusals.length} 张，${refusals.length} 张删除失败`)
    else {
      uiKit.toast('已删除')
      list.remove([work.key])
    }
    // A refused one may have been deleted on another phone. Without a network, nothing has changed.
    if (hasChanged || saysNo(refusals[0])) list.reload()
  }

  async function refresh(work: WorkItem) {
    uiKit.loading('查询中...')
    try {
      // If this fails, the preview stays open and the list is not reloaded.
      await askAbout(work)
      uiKit.toast('查询成功')
      preview.close()
      list.reload()
    } catch (error) {
      showFailure(error, '查询失败')
    } finally {
      uiKit.hideLoading()
    }
  }

  // The Record type demands a handler for each WorkAction, so a new action does not compile until
  // it has one here.
  const actions: Record<WorkAction, (work: WorkItem) => unknown> = {
    open: preview.open,
    download,
    uploadTemplate,
    openWorkbench,
    refresh,
    // The call inside reaches the function of the module, not this method, since a method's name
    // is not in scope in its own body.
    remake(work) {
      preview.close()
      remake(work)
    },
    delete: remove,
    share: (work) => shareWork(work, config.WEBCONFIG),
    complain,
    copyError: ({ error_msg }) => copyText(error_msg),
  }

  async function act(action: WorkAction, work: WorkItem) {
    // A blocked work can still be deleted or complained about, and its workbench opens if it has a
    // storyboard. Anything else, such as sharing or downloading, ends with the message.
    const isOpen = !isBlocked(work) || (action === 'openWorkbench' && hasStoryboard(work))
    if (!isOpen && action !== 'delete' && action !== 'complain')
      return dialogs.toast({ title: '内容审核不通过' })
    // A second tap must not do it a second time.
    const once = `${action} ${work.key}`
    if (busy.has(once)) return
    busy.add(once)
    try {
      await actions[action](work)
    } finally {
      // Runs after a failure too; otherwise the action would stay locked for this work.
      busy.delete(once)
    }
  }

  async function openMenu(work: WorkItem) {
    // The account can change while the sheet is open. The choice is then dropped, because the work
    // belongs to the account before.
    const owner = list.account.value
    const rows = sheetRows(work)
    // An answer that is not the index of a row leaves this undefined, and nothing happens.
    const row = rows[await dialogs.actionSheet({ items: rows })]
    if (row && list.account.value === owner) await act(row.action, work)
  }

  return { act, openMenu }
}
