/*
 * Loads the tasks that earn points, splits them by type for display, and claims their rewards or
 * opens the page where a task is done. Both groups are computed from the same list, so a claim's
 * mark or a reload shows in them at once. A claim that fails is judged by reading the list again.
 */
import { computed, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { mayHaveRun } from '@/service/http'
import { showAccountChange } from '@/service/showAccountChange'
import { usePagedList } from '@/ui/list/usePagedList'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asText, type Fields, isYes, rowsOf } from '@/utils/values'
import { showRewardFailure } from './showRewardFailure'

/** Something to do for points. */
export interface SigninTask {
  task_code: string
  task_name: string
  task_desc: string
  /** "daily", or "once" for an achievement. */
  task_type: string
  target_count: number
  completed_count: number
  reward_points: number
  can_claim: boolean
  is_claimed: boolean
}

const readTask = (fields: Fields): SigninTask => ({
  task_code: asText(fields.task_code),
  task_name: asText(fields.task_name),
  task_desc: asText(fields.task_desc),
  task_type: asText(fields.task_type),
  target_count: asNumber(fields.target_count),
  completed_count: asNumber(fields.completed_count),
  reward_points: asNumber(fields.reward_points),
  can_claim: isYes(fields.can_claim),
  is_claimed: isYes(fields.is_claimed),
})

/** The page that does each task. */
const signinTaskRoutes: Record<string, string> = {
  video_gen: '/pages/video/wanxiang',
  first_video: '/pages/video/wanxiang',
  gen_10_video: '/pages/video/wanxiang',
  image_gen: '/pages/image/design',
  gen_10_image: '/pages/image/design',
  copywriting: '/pages/copywriting/index',
  music_gen: '/pages/music/index',
  share_work: '/pages/works/index',
  invite_friend: '/pages/dealer/poster',
}

export function useSigninTasks() {
  const list = usePagedList(async () => {
    const { tasks } = await askRecord('Signin.GetTaskStatus')
    const all = rowsOf(tasks).map(readTask)
    // A task with a target of 0 or less is not shown.
    return { list: all.filter(({ target_count }) => target_count > 0) }
  }, Infinity)
  const { items, hasFailed } = list
  const ofType = (type: string) => computed(() => items.value.filter(({ task_type }) => task_type === type))

  /** The task whose points are being fetched. */
  const claiming = ref('')
  async function claimTask({ task_code, reward_points }: SigninTask) {
    // One claim runs at a time, whichever task it is for; a tap meanwhile does nothing.
    if (claiming.value) return
    claiming.value = task_code
    // Looks the task up afresh on every call, since a reload may have replaced the items or
    // dropped this one.
    const find = () => items.value.find((task) => task.task_code === task_code)
    const tellSuccess = (points: number) => uiKit.toast(`领取成功！获得 ${points} 积分`)
    try {
      const answer = await askRecord('Signin.ClaimTaskReward', { task_code }, { verb: 'post' })
      // Marks the task before the reload, which is not awaited: `claiming` is cleared while the
      // old list may still be showing.
      items.value = items.value.map((task) => (task === find() ? { ...task, is_claimed: true } : task))
      tellSuccess(asNumber(answer.reward_points, reward_points))
      void list.reload()
    } catch (error) {
      // Must finish before the choice below, which rests on what the service now says. If the task
      // is claimed and the request may have run, it counts as this claim's success, with the
      // points that the task named.
      await list.reload()
      const isClaimed = find()?.is_claimed
      if (isClaimed && mayHaveRun(error)) tellSuccess(reward_points)
      // By another phone.
      else if (isClaimed) uiKit.toast('已领取')
      else showRewardFailure(error, '领取失败', !hasFailed.value)
    } finally {
      claiming.value = ''
      void showAccountChange()
    }
  }

  function goToTask({ task_code }: SigninTask) {
    // A task code without a route still appears in the list, but tapping it only shows a toast.
    const route = signinTaskRoutes[task_code]
    if (route) pageNav.open(route)
    else uiKit.toast('即将上线')
  }

  // A task of any other type is in `list` but in neither group.
  return { list, daily: ofType('daily'), achievements: ofType('once'), claiming, claimTask, goToTask }
}
