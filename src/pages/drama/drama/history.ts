import { dialogs } from '@/shell/dialogs'
import { uiKit } from '@/utils/uiKit'
import { type Drama, isSameScript, pictureOf, type Script } from './drama'

/** A script of this visit that gave way to another one, with all that was made for it. */
export interface ScriptVersion extends Pick<Drama, 'people' | 'shots'> {
  title: string
  time: string
  script: Script
}

const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

/** What would be lost with the script, in words. */
export function paidParts({ people, script, shots }: Drama): string {
  const drawn = [...people, ...(script?.locations ?? [])].filter(pictureOf).length
  const filmed = shots.filter(({ videoUrl }) => videoUrl).length
  return [drawn && `${drawn} 张图片`, filmed && `${filmed} 个分镜视频`].filter(Boolean).join('、')
}

/** Puts the script, as it stands, at the head of its earlier versions. */
export function keepVersion(versions: ScriptVersion[], drama: Drama) {
  if (!drama.script || versions.some(({ script }) => isSameScript(script, drama.script))) return
  const { script, people, shots } = copyOf(drama)
  const title = script!.title || '未命名剧本'
  versions.unshift({ title, time: new Date().toLocaleString(), script: script!, people, shots })
  versions.splice(10)
}

/** Answers false when the user would rather not. */
export async function takeVersion(versions: ScriptVersion[], drama: Drama, version: ScriptVersion) {
  const { title, script, people, shots } = version
  const content = `确定恢复到「${title}」吗？当前剧本将被替换。`
  const { confirm } = await dialogs.modal({ title: '恢复剧本', content, confirmText: '确定恢复' })
  if (!confirm) return false
  keepVersion(versions, drama)
  Object.assign(drama, copyOf({ script, people, shots }))
  uiKit.toast('已恢复')
  return true
}
