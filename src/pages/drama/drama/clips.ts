/*
 * Orders video clips for the shots of a drama, singly or as a batch, and adds or removes shots.
 * `make`, `makeFirst` and `makeAll` choose the shots and pass them with a `Submission` to `order`,
 * which gives `desk.order` callbacks for the check, the price, the charge and the submission. What
 * a submission answers becomes one job per shot, and `useClipJobs` follows the clips from there. A
 * batch has to go through `leave` before its request is sent, since a lost answer is settled by
 * looking for that batch.
 */
import { ref } from 'vue'
import { apiClient, ApiError, hasLoginEnded, mayHaveRun } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { createTask } from '@/service/tasks'
import { confirmDeletion, dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { wasCancelled } from '@/shell/failure'
import { running } from '@/shell/running'
import { Question } from '@/studio/workbench/asking'
import { uiKit } from '@/utils/uiKit'
import { useClipJobs } from './clipJobs'
import type { DramaDesk } from './desk'
import { type Drama, labelOf, ratios } from './drama'
import { idle, isUnstored, keyOf, newDescription, readShot, type Shot, wordsOf } from './parts'
import { isTooOften } from './pictures'
import { clipPrice, missingClips, secondsOf } from './prices'
import { type Batch, batchOf, hasArrived, notSubmitted } from './queue'
import { batchRequest, clipRequest } from './shotPrompt'
import { untilAnswered } from './untilAnswered'

/**
 * Submits shots of this version of the drama. Answers what has changed in each of them, or tells it to `leave` before they
 * go into the service's queue.
 */
type Submission = (
  shots: Shot[],
  version: Drama,
  leave: (news: Partial<Shot>) => Promise<Batch>,
) => Promise<Partial<Shot>>

/** Orders the clips of the shots, singly and in batches. */
export function useClips(drama: Drama, desk: DramaDesk) {
  const { find, change, placeOf, progressOf, storeAgain } = useClipJobs(drama, desk)
  const { isBusy } = desk
  const isSubmitting = ref(false)

  /** The shape of picture that the film is to have, though older clips have another one. */
  let agreedRatio = ''
  /**
   * Whoever has chosen another shape, perhaps on another phone, is asked about the clips that would look converted, once.
   */
  function askForRatio(items: Shot[], version: Drama) {
    const { ratio } = version
    const numbers = items.map(({ _originalIdx }) => _originalIdx)
    // A clip that doesn't tell how it was filmed takes the current version as default, so it never
    // counts as different. Hence each shot found here has a `filmedWith`, which the `!` below
    // relies on. Shots that are about to be made anew are left out.
    const others = version.shots.filter(
      ({ _originalIdx, videoUrl, filmedWith = version }) =>
        videoUrl && filmedWith.ratio !== ratio && !numbers.includes(_originalIdx),
    )
    if (!others.length || ratio === agreedRatio) return
    const points = clipPrice(desk.prices.value, version, others)
    const [old, shape] = [others[0]!.filmedWith!.ratio, ratio].map((value) => labelOf(ratios, value))
    // This check is synchronous and can't wait for a dialog, so it throws the question. A yes is
    // kept in `agreedRatio`, and the check lets the same shape pass when it runs again; after a
    // no, the next order asks once more.
    throw new Question(async () => {
      // Nobody reads it on another page.
      if (desk.hasLeft()) return false
      const { confirm } = await dialogs.modal({
        title: '画面比例不一致',
        content: `已有 ${others.length} 个分镜视频是${old}，接下来生成的是${shape}，成片会混有两种画面。把它们重新生成为${shape}需要 ${points} 积分。`,
        confirmText: '继续生成',
        cancelText: '取消',
      })
      if (confirm) agreedRatio = ratio
      return confirm
    })
  }

  /** Answers false when nothing was ordered. */
  async function order(items: Shot[], submit: Submission): Promise<boolean> {
    // One shot without words stops the whole order, before anything is priced or charged.
    const blank = items.find((shot) => !wordsOf(shot))
    if (blank) {
      uiKit.toast(`请先写下分镜 #${placeOf(blank)} 的画面描述`)
      return false
    }
    return desk.order({
      items,
      step: 2,
      check: askForRatio,
      price: (shots, version) => clipPrice(desk.prices.value, version, shots),
      // The amount is in seconds of film, not in clips. Shots numbered 3 and 5 give the `item_id`
      // "3,5".
      charge: (shots) => ({
        type: 'shot',
        amount: secondsOf(shots),
        item_id: shots.map(({ _originalIdx }) => _originalIdx).join(),
      }),
      async submit(shots, version, note) {
        // Clips are made with the descriptions that were written last. Without a clip, the old ones stay.
        for (const shot of shots) shot.description = wordsOf(shot)
        const { ratio, resolution, videoModel } = version
        // Remembers the settings the clip is made with; `askForRatio` compares them with the
        // version's ratio later.
        const filmedWith = { ratio, resolution, videoModel }
        // `news` is spread last, so a submission can override the defaults. The new description
        // reaches the drama only as part of a job.
        const jobsOf = (news: Partial<Shot>) =>
          shots.map((shot) => ({
            key: keyOf(version, shot),
            news: { description: shot.description, filmedWith, error: '', ...news },
          }))
        async function leave(news: Partial<Shot>) {
          const batch = await batchOf(version, jobsOf(news), desk.hasLeft)
          // The batch is noted before its request leaves. If the app ends in between, the next
          // visit can still find out whether the service has it.
          note(batch)
          return batch
        }
        return jobsOf(await submit(shots, version, leave))
      },
    })
  }

  const submitOne: Submission = async ([shot], version) => {
    const { characters, description } = shot!
    // Characters that were chosen win; otherwise people count whose name occurs in the
    // description. Empty names are dropped first, because every text includes the empty one.
    const named = drama.people.map(({ name }) => name).filter((name) => name && description.includes(name))
    shot!.characters = characters.length ? characters : named
    const body = clipRequest(version, shot!)
    const { prompt, first_frame_url: image_url } = body
    // Comes before the task is created, so a refused text or picture never becomes a job.
    await apiClient.preModerationCheck({ prompt, text: prompt, image_url }, 'AiDrama.createVideoTask')
    const { id } = await createTask({ method: 'AiDrama.createVideoTask', body, needsId: true })
    // `_localPoll` has the clip asked for by its own task id instead of with a queue, and
    // `_submitTime` starts the ten minutes after which it counts as late.
    return {
      characters: shot!.characters,
      taskId: id,
      generating: true,
      _localPoll: true,
      _submitTime: Date.now(),
    }
  }

  /** Makes one clip. The old one stays until the new one is there. */
  async function make(shot: Shot) {
    if (isBusy(shot)) return
    // This clip is already made and only has to be stored, so it is followed again without a new
    // order.
    if (isUnstored(shot)) return storeAgain([shot])
    if (shot.videoUrl) {
      const number = placeOf(shot)
      const content = newDescription(shot)
        ? `描述已修改，将使用新描述重新生成分镜 #${number}。当前视频将被替换。`
        : `确定要重新生成分镜 #${number} 吗？当前视频将被替换。`
      const { confirm } = await dialogs.modal({
        title: '重新生成',
        content,
        confirmText: '确定',
        cancelText: '取消',
      })
      // The shot may have become busy while the dialog was open.
      if (!confirm || isBusy(shot)) return
    }
    await order([shot], submitOne).catch((error: unknown) => tellFailure(shot, error))
  }
  function tellFailure(shot: Shot, error: unknown) {
    if (wasCancelled(error) || running.isCutOff()) return
    if (hasLoginEnded(error)) return desk.tellExpired()
    const reason = failureText(error, '请稍后重试')
    // The error stays on the shot, which also keeps it out of `firstShots`.
    change(shot, { error: reason })
    const name = `分镜#${placeOf(shot)}`
    if (isTooOften(reason)) uiKit.toast(`提交太频繁了，请稍等片刻后重新生成${name}`)
    else showFailure(error, '请稍后重试', `${name} 提交失败: `)
  }

  const submitBatch: Submission = async (shots, version, leave) => {
    // `idle` goes first, or it would undo `generating`. `_queue` names the task whose progress is
    // asked for, even if the drama moves on to another version.
    const news = { ...idle, generating: true, _queue: version.taskId }
    const batch = await leave(news)
    const body = batchRequest(version, shots)
    const request = { method: 'AiDrama.startShotsGeneration', body }
    // An error that rules out a run is passed on. Otherwise the service is asked for the batch: if
    // it is there, the order counts as accepted; if not, `notSubmitted` is thrown. When nobody can
    // tell, the first error goes on, so callers still see that the batch may exist.
    await createTask(request).catch(async (error: unknown) => {
      if (!mayHaveRun(error)) throw error
      const isThere = await untilAnswered(() => hasArrived(batch), desk.hasLeft)
      if (isThere === undefined) throw error
      if (!isThere) throw notSubmitted()
    })
    return news
  }
  /** The service refuses a whole batch for one of its texts, and doesn't say which. */
  async function markRefused(shots: Shot[]) {
    // The texts are checked one after another. A refusal is written on its own shot and doesn't
    // end the loop.
    for (const shot of shots) {
      const prompt = `${wordsOf(shot)}\n${shot.dialogue}`
      const check = apiClient.preModerationCheck({ prompt }, 'AiDrama.createVideoTask')
      await check.catch((error: unknown) => tellFailure(shot, error))
    }
  }
  async function makeBatch(shots: Shot[], done: string) {
    isSubmitting.value = true
    try {
      if (await order(shots, submitBatch)) uiKit.toast(done)
    } catch (error) {
      if (hasLoginEnded(error)) desk.tellExpired()
      else if (isTooOften(failureText(error, ''))) uiKit.toast('提交太频繁了，请稍等片刻再重试')
      else if (!wasCancelled(error)) showFailure(error, '提交失败')
      // Runs while `isSubmitting` is still set, so the batch counts as being submitted until the
      // refused shots are marked.
      if (error instanceof ApiError && error.__moderationBlocked) await markRefused(shots)
    } finally {
      isSubmitting.value = false
    }
  }
  /** What a trial would make. */
  const firstShots = () =>
    drama.shots.slice(0, 3).filter((shot) => !shot.videoUrl && !shot.error && !isBusy(shot))
  function makeFirst() {
    // The first three are cut off before the filter: if shot 1 has a clip, a trial makes 2 and 3,
    // not 4.
    const shots = firstShots()
    if (!shots.length) return uiKit.toast('前3镜已全部生成或无需生成')
    return makeBatch(shots, `前${shots.length}镜试看片段已提交，后台生成中`)
  }
  function makeAll() {
    const unstored = drama.shots.filter(isUnstored)
    // Clips that only need storing are taken up before the missing ones are looked for, so that
    // they are not ordered and paid for again.
    storeAgain(unstored)
    const shots = missingClips(drama).filter((shot) => !isBusy(shot))
    if (!shots.length) {
      // Storing again is already under way then, so neither message would be true.
      if (unstored.length) return undefined
      return uiKit.toast(drama.shots.some(isBusy) ? '分镜已提交，后台生成中' : '选中集的分镜已全部生成')
    }
    return makeBatch(shots, '分镜已提交，后台生成中')
  }

  /** Another phone hardly gives its new shot the same number, and none comes back: an old job may still be made under it. */
  const newNumber = () =>
    Math.max(0, ...drama.shots.map((shot) => shot._originalIdx)) + Math.ceil(Math.random() * 1000)
  function add() {
    // With the numbers 0, 1 and 2 and a random 0.25, the new shot gets 2 + 250 = 252, yet is shown
    // as #4, since `placeOf` counts places.
    drama.shots.push(readShot({ episode: 0, duration: 4 }, newNumber()))
    uiKit.toast('已添加新镜头')
  }
  async function remove(shot: Shot) {
    const isTaken = (one: Shot) => one.videoUrl !== '' || isBusy(one)
    const tell = () => uiKit.toast('已生成或生成中的分镜不可删除')
    if (isTaken(shot)) return tell()
    const paid = isUnstored(shot) ? '它的视频已经生成，只差保存，删除后不退积分。' : ''
    const content = `${paid}确定删除分镜 #${placeOf(shot)}？`
    if (!(await confirmDeletion(content, { title: '删除分镜' }))) return
    // Another phone may have had it filmed meanwhile.
    await withLoading('请稍候...', desk.look)
    // Looked up by number, because reading the record may have replaced the object. A shot that is
    // gone by now passes, and the filter below then removes nothing.
    const now = find(shot._originalIdx)
    if (now && isTaken(now)) return tell()
    drama.shots = drama.shots.filter(({ _originalIdx }) => _originalIdx !== shot._originalIdx)
    uiKit.toast('已删除')
  }

  return { isBusy, isSubmitting, progressOf, make, firstShots, makeFirst, makeAll, add, remove }
}
export type Clips = ReturnType<typeof useClips>
