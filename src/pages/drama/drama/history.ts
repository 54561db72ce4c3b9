import { onUnmounted, ref } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { uiKit } from '@/utils/uiKit'
import { copyOf } from '@/utils/values'
import { inTurn } from './charges'
import { type Drama, isSameScript, type Script } from './drama'
import { filmNotice } from './film'
import { drawingsOf, hasFailed, isDrawn, isUnstored, paidFields, pictureOf, type Shot } from './parts'
import type { DramaRecord } from './record'

/** A script that gave way to another one, with all that was made for it. */
export interface ScriptVersion extends Pick<Drama, 'people' | 'shots'> {
  title: string
  time: string
  script: Script
}

/** The drama on the page. `look` reads what another phone has made of it. */
type Open = Pick<DramaRecord, 'drama' | 'look' | 'isDropped'>
type Parts = Pick<Drama, 'people' | 'script' | 'shots'>
/** What is there, what is being made, and what can be made again for nothing. */
const paidPictures = (version: Parts) =>
  drawingsOf(version).filter((item) => pictureOf(item) || isDrawn(item) || hasFailed(item))
const paidClips = ({ shots }: Parts) =>
  shots.filter((shot) => shot.videoUrl || shot.generating || isUnstored(shot))

/** What would be lost with the script, in words. */
export function paidParts(version: Parts): string {
  const [drawn, filmed] = [paidPictures(version).length, paidClips(version).length]
  return [drawn && `${drawn} 张图片`, filmed && `${filmed} 个分镜视频`].filter(Boolean).join('、')
}
/** Whether the one has the other's script, and all that was paid for it. */
function covers(one: ScriptVersion, other: ScriptVersion) {
  const results = (version: ScriptVersion) =>
    [...paidPictures(version), ...paidClips(version)].map((part) =>
      JSON.stringify(paidFields.map((name) => part[name])),
    )
  const known = results(one)
  return isSameScript(one.script, other.script) && results(other).every((result) => known.includes(result))
}

/** Ten scripts that gave way, and more where all were paid for. They lie on the phone. */
export function useHistory() {
  const note = ownNote<{ versions: ScriptVersion[] }>('DRAMA_HISTORY', { isOfPage: true })
  const read = () => note.read().versions ?? []
  const versions = ref(read())
  const show = () => void (versions.value = read())
  note.follow(show)
  onUnmounted(events.on('loginSuccess', show))

  /** Puts the drama's script, as it stands, at the head. */
  function keep(drama: Drama) {
    if (!drama.script) return
    const { script, people, shots } = copyOf(drama)
    const version = {
      title: script!.title || '未命名剧本',
      time: new Date().toLocaleString(),
      script: script!,
      people,
      shots,
    }
    note.change(({ versions: old = [] }) => {
      const others = old.filter((other) => !covers(version, other))
      const all = others.some((other) => covers(other, version)) ? others : [version, ...others]
      // The oldest on which nothing was spent goes first.
      const spare = all.map(paidParts).lastIndexOf('')
      if (all.length > (spare < 0 ? 30 : 10)) all.splice(spare, 1)
      return { versions: all }
    })
    show()
  }
  /**
   * Waits for what is being ordered, which belongs to the drama's script, and tells whether another one may take its place
   * now: where the queue has not begun a clip, only the number of its shot leads to it, and the other one has the same.
   */
  async function mayGiveWay({ drama, look, isDropped }: Open): Promise<boolean> {
    const isReady = await withLoading('请稍候...', () => inTurn(look)).then(
      () => true,
      () => false,
    )
    if (isDropped()) {
      uiKit.toast(filmNotice)
      return false
    }
    const isQueued = ({ generating, _localPoll, taskId, _queue }: Shot) =>
      generating && !_localPoll && !taskId && _queue === drama.taskId
    if (!isReady || !drama.shots.some(isQueued)) return isReady
    dialogs.toast({ title: '分镜还在排队，全部开始渲染后再换剧本', duration: 3000 })
    return false
  }
  /** Puts one in the place of the drama's script. Answers false when that can't be, or the user would rather not. */
  async function take(
    open: Open,
    { title, script, people, shots }: ScriptVersion,
    put: (parts: Partial<Drama>) => void,
  ): Promise<boolean> {
    const content = `确定恢复到「${title}」吗？当前剧本将被替换。`
    const { confirm } = await dialogs.modal({ title: '恢复剧本', content, confirmText: '确定恢复' })
    if (!confirm || !(await mayGiveWay(open))) return false
    keep(open.drama)
    // The rest of its clips will be like those that it has.
    const { filmedWith } = paidClips({ people, script, shots }).at(-1) ?? {}
    put(copyOf({ script, people, shots, ...filmedWith }))
    uiKit.toast('已恢复')
    return true
  }
  return { versions, keep, mayGiveWay, take }
}
export type History = ReturnType<typeof useHistory>
