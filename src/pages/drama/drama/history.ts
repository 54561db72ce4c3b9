import { onUnmounted, ref } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { uiKit } from '@/utils/uiKit'
import { inTurn } from './charges'
import { type Drama, drawingsOf, isSameScript, pictureOf, type Script } from './drama'

/** A script that gave way to another one, with all that was made for it. */
export interface ScriptVersion extends Pick<Drama, 'people' | 'shots'> {
  title: string
  time: string
  script: Script
}

const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

/** What would be lost with the script, in words. */
export function paidParts({ people, script, shots }: Drama): string {
  const drawn = drawingsOf({ people, script }).filter(pictureOf).length
  const filmed = shots.filter(({ videoUrl }) => videoUrl).length
  return [drawn && `${drawn} 张图片`, filmed && `${filmed} 个分镜视频`].filter(Boolean).join('、')
}

/** The ten scripts that gave way last. They lie on the phone. */
export function useHistory() {
  const note = ownNote<{ versions: ScriptVersion[] }>('DRAMA_HISTORY')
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
      const others = old.filter((other) => !isSameScript(other.script, version.script))
      return { versions: [version, ...others].slice(0, 10) }
    })
    show()
  }
  /** Puts one in the place of the drama's script. Answers false when the user would rather not. */
  async function take(drama: Drama, { title, script, people, shots }: ScriptVersion): Promise<boolean> {
    const content = `确定恢复到「${title}」吗？当前剧本将被替换。`
    const { confirm } = await dialogs.modal({ title: '恢复剧本', content, confirmText: '确定恢复' })
    if (!confirm) return false
    // What is being ordered belongs to the script that gives way.
    await inTurn(async () => {
      keep(drama)
      Object.assign(drama, copyOf({ script, people, shots }))
      // The queue may have got other jobs since: clips that were begun are asked for by their own numbers.
      for (const shot of drama.shots) shot._localPoll ||= shot.generating && shot.taskId !== ''
    })
    uiKit.toast('已恢复')
    return true
  }
  return { versions, keep, take }
}
export type History = ReturnType<typeof useHistory>
