import { askService } from '@/service/askService'
import { jobState } from '@/service/jobState'
import { asText, rowsOf } from '@/utils/values'
import type { Actor } from './named'

export interface ActorRow extends Actor {
  /** The actor's picture. */
  cover: string
}

/** All actors whom the user can name. */
export async function loadActors(): Promise<ActorRow[]> {
  const rows = rowsOf(await askService('Role/getList', { page: 1, limit: 1000, type: 1 }))
  const usable = rows.filter(({ status }) => jobState(status, ['running', 'done', 'failed']) !== 'failed')
  const actors = usable.map(({ id, name, cover }) => ({
    id: asText(id),
    name: asText(name),
    cover: asText(cover),
  }))
  return actors.filter(({ id, name }) => id && name)
}

let samples: string[] = []

/** Stories to begin with. */
export async function loadSamples(): Promise<string[]> {
  if (!samples.length) {
    const rows = rowsOf(await askService('Prompt/getList'))
    samples = rows.map(({ prompt }) => asText(prompt)).filter(Boolean)
  }
  return samples
}
