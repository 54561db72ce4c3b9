import { newBatch } from '@/service/tasks'
import type { PaidRequest } from '@/studio/studio'
import { markerOf } from '@/works/series'
import { callGroup, completeSeries } from './completeSeries'
import { model, pictureRequest } from './pictureRequest'
import { buildStagePrompt, type Series } from './prompts'

/** With this the service can make what the phone never orders, because its app was closed. */
async function announce(series: Series) {
  const { kind, industry, description, ratio, stages } = series
  const base = {
    model,
    aspect_ratio: ratio,
    type: 'image',
    project: kind.project,
    total_count: stages.length,
    prompts: stages.map((_, place) => buildStagePrompt(series, place).join('')),
    project_name: industry.projectName,
    base_prompt: description,
    stage_names: stages.map(({ name }) => name),
    industry: kind.industry,
    cover_prompt: kind.words.shortCover(industry.projectName),
  }
  const base_params = JSON.stringify(base)
  const body = { project: kind.project, model, total_count: stages.length, base_params }
  const markFirst = markerOf(series.id, 0)
  await callGroup(series, 'groupTaskInit', body)
  // Its answer may be lost, and a series without its first picture is none: the service never makes it.
  await markFirst()
}

/** Announces a series and returns the order of its first picture. The others follow by themselves. */
export function orderSeries(order: Omit<Series, 'id'>): PaidRequest {
  const series = { ...order, id: newBatch()(0).group_id }
  void announce(series)
  return {
    ...pictureRequest(series, 0, series.photo),
    onTaken: ({ id }) => void completeSeries(series, id),
  }
}
