/*
 * Builds the paid order for one picture of a series, either a stage or the cover, with the group
 * and place by which it is found again.
 */
import type { PaidRequest } from '@/studio/studio'
import { coverPlace } from '@/works/series'
import { buildCoverPrompt, buildStagePrompt, type Series } from './prompts'

/**
 * Also sent when a series is announced, so both name the same model.
 */
export const model = 'gpt-image-2'

/** The order of one picture. `reference` shows what the woman looks like. */
export function pictureRequest(series: Series, place: number, reference: string): PaidRequest {
  // Any place but `coverPlace` must be an index into `stages`.
  const prompt = place === coverPlace ? buildCoverPrompt(series) : buildStagePrompt(series, place)
  const body = {
    model,
    prompt: prompt.join(''),
    images: reference ? [reference] : [],
    aspect_ratio: series.ratio,
    type: 'image',
    project: series.kind.project,
    batch_index: place,
    group_id: series.id,
    total_count: series.stages.length,
  }
  return { method: 'Video.Create', body, needsId: true }
}
