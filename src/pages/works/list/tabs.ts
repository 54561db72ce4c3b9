import { projectList } from '@/works/projects'

/** What the list shows: a main tab, and within it all works ("") or one kind. */
export interface WorksView {
  nav: string
  kind: string
}

const titles = { works: '视频', digital_human: '分身', drama: '短剧', image: '图文', music: '音乐' }

/** Chips to choose from; the first four stand in the row. */
function chipsIn(tab: string) {
  const chips = projectList.flatMap((project) =>
    project.tab === tab && project.chip ? { name: project.chip, value: project.code } : [],
  )
  return chips.length ? [{ name: '全部', value: '' }, ...chips] : []
}

export const mainTabs = Object.entries(titles).map(([value, title]) => ({
  value,
  title,
  chips: chipsIn(value),
}))

export const tabOf = ({ nav }: WorksView) => mainTabs.find(({ value }) => value === nav) ?? mainTabs[0]!

/** The tab with the works of a project. */
export const tabWith = (project: string) => projectList.find(({ code }) => code === project)?.tab

/** Other pages name a main tab or a kind. Kinds that no tab offers are videos. */
export function viewOf(name: string): WorksView {
  if (mainTabs.some(({ value }) => value === name)) return { nav: name, kind: '' }
  return { nav: tabWith(name) || 'works', kind: name }
}
