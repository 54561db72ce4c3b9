import { type Drama, shotsInScope } from './drama'
import { isDrawn, pictureOf } from './parts'

/** The parts of a drama that still lack their picture, in words. */
function missingPictures({ people, script }: Drama): string {
  const isReady = (items: Parameters<typeof pictureOf>[0][]) =>
    items.every((item) => pictureOf(item) && !isDrawn(item))
  const hasPeople = people.length > 0 && isReady(people)
  return [!hasPeople && '角色定妆照', !isReady(script?.locations ?? []) && '场景背景图']
    .filter(Boolean)
    .join('、')
}
export const hasAllPictures = (drama: Drama) => !missingPictures(drama)

export function hasAllClips(drama: Drama) {
  const shots = shotsInScope(drama)
  return shots.length > 0 && shots.every(({ videoUrl, generating }) => videoUrl && !generating)
}

/** The steps in their order: what the service calls each, and what must be there before it. */
export const steps = [
  { label: '剧本生成', status: 'script_generated', missing: () => '' },
  {
    label: '角色工坊',
    status: 'photos_generated',
    missing: ({ script }: Drama) => (script ? '' : '请先生成剧本'),
  },
  {
    label: '分镜设计',
    status: 'shots_generated',
    missing: (drama: Drama) => missingPictures(drama) && `请先生成全部资产：${missingPictures(drama)}`,
  },
  {
    label: '字幕设置',
    status: 'completed',
    missing: (drama: Drama) => (hasAllClips(drama) ? '' : '请先生成全部分镜视频'),
  },
]

/** What stands against a step; an empty text when the user may go there. */
export const faultAt = (drama: Drama, target: number) =>
  steps
    .slice(0, target + 1)
    .map(({ missing }) => missing(drama))
    .find(Boolean) ?? ''
