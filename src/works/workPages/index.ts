import { asText } from '@/utils/values'
import { projectList, projects } from '../projects'
import { modelCodeFragments, workTypePages } from './tables'

/** What a work's record tells about its maker. */
export interface WorkOrigin {
  project_code?: unknown
  model_code?: unknown
  type?: unknown
  result_url?: unknown
  cover_url?: unknown
}

const pages = new Map(projectList.map(({ code, page }) => [code, page]))

function pageOfModel(code: string) {
  const match = modelCodeFragments.find(([fragment]) => code.includes(fragment))
  return match && projects[match[1]].page
}

function pageOfFile(url: string) {
  const [path = ''] = url.split(/[?#]/, 1)
  if (/\.(mp4|mov|webm|m4v|avi|mkv)$/i.test(path)) return '/pages/video/create'
  if (/\.(mp3|wav|m4a|aac|flac|ogg)$/i.test(path)) return '/pages/music/index'
  return url && '/pages/image/index'
}

/** The page on which a work can be made again; an empty text when there is none. */
export function resolveWorkPage(work?: WorkOrigin | null): string {
  if (!work) return ''
  const projectCode = asText(work.project_code).trim().toLowerCase()
  const modelCode = asText(work.model_code).trim().toLowerCase()
  // Copied films and films of one's own share a project.
  const [first, second] = projectCode === 'hotcopy' ? [modelCode, projectCode] : [projectCode, modelCode]
  return (
    pages.get(first) ||
    pages.get(second) ||
    pageOfModel(modelCode) ||
    workTypePages.get(asText(work.type).trim()) ||
    pageOfFile(asText(work.result_url) || asText(work.cover_url))
  )
}
