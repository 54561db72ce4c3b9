import { askService } from '@/service/askService'
import { jobState } from '@/service/jobState'
import { asText, rowsOf } from '@/utils/values'
import { type Actor, namedIn } from './named'

export interface ActorRow extends Actor {
  /** The actor's picture. */
  cover: string
}

/** All actors whom the user can name. */
export async function loadActors(): Promise<ActorRow[]> {
  const rows = rowsOf(await askService('PromptTemplate.GetPublicList', { page: 1, limit: 1000, type: 1 }))
  const usable = rows.filter(({ status }) => jobState(status, ['running', 'done', 'failed']) !== 'failed')
  const actors = usable.map(({ id, name, cover }) => ({
    id: asText(id),
    name: asText(name),
    cover: asText(cover),
  }))
  return actors.filter(({ id, name }) => id && name)
}

/**
 * The picked actors, and those whom a story names besides: of one that was written before, such as that of a work that is
 * made again, only the text is left.
 */
export async function withNamed(story: string, picked: Actor[]): Promise<Actor[]> {
  if (story.split('@').length - 1 === namedIn(story, picked).length) return picked
  const others = (await loadActors()).filter(({ id }) => !picked.some((actor) => actor.id === id))
  const named = new Set(namedIn(story, [...others, ...picked]))
  return [...others.filter((actor) => named.has(actor)).map(({ id, name }) => ({ id, name })), ...picked]
}

let samples: string[] = []

/** Stories to begin with. */
export async function loadSamples(): Promise<string[]> {
  if (!samples.length) {
    const rows = rowsOf(await askService('PromptTemplate.GetPublicList'))
    samples = rows.map(({ prompt }) => asText(prompt)).filter(Boolean)
  }
  return samples
}
