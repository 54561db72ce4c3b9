import { dialogs } from '@/shell/dialogs'
import { Question } from '@/studio/workbench/asking'
import { filmState } from '@/works/film'
import { clipsOf, type FilmWork } from './filmWork'

/**
 * The next film makes all its shots anew, and the clips of a cancelled one are gone then, though they were paid for. What
 * comes out of here throws a `Question` before that, once for the same clips.
 */
export function keepPaidClips() {
  let agreed = ''
  return (work: FilmWork) => {
    // A film that has failed has given all its points back.
    const clips = filmState(work) === 'waiting' ? clipsOf(work.results) : []
    if (!clips.length || clips.join() === agreed) return
    throw new Question(async () => {
      const { confirm } = await dialogs.modal({
        title: '重新制作全部镜头',
        content: `已生成的 ${clips.length} 个镜头会重新制作并计费，现有片段不再保留。想留下的话，请先点「打包下载分镜」保存`,
        confirmText: '重新制作',
      })
      if (confirm) agreed = clips.join()
      return confirm
    })
  }
}
