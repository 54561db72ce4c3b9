/** One picture of a series. */
export interface ProcessStage {
  name: string
  desc: string
  /** Where it may have been taken. */
  scenes: string[]
  /** In jin; only the first and the last stage of a slimming series have one. */
  weight?: number
  /** What stands in its field. */
  weightInput?: string
}

const copyOf = (stage: ProcessStage): ProcessStage => ({ ...stage, scenes: [...stage.scenes] })

/** The first stage, the last, and as many as are wanted from between, evenly spread. */
export function pickSeriesStages(table: readonly ProcessStage[], count: number): ProcessStage[] {
  const [between, wanted] = [table.slice(1, -1), Math.max(0, count - 2)]
  const step = (between.length - 1) / Math.max(1, wanted - 1)
  const picked = Array.from({ length: wanted }, (_, place) => between[Math.round(place * step)]!)
  return [table[0]!, ...picked, table.at(-1)!].map(copyOf)
}

const weightOf = ({ weight, weightInput }: ProcessStage) => ({ weight, weightInput })

/** Picks anew. Names and descriptions are those of the table; the weights stay with the first and the last stage. */
export function replaceStages(old: ProcessStage[], table: readonly ProcessStage[], count: number) {
  const stages = pickSeriesStages(table, count)
  if (old.length) Object.assign(stages[0]!, weightOf(old[0]!))
  if (old.length > 1) Object.assign(stages.at(-1)!, weightOf(old.at(-1)!))
  return stages
}

/** Whether the user has written names or descriptions of their own. */
export const areEdited = (stages: ProcessStage[], table: readonly ProcessStage[]) =>
  stages.some(({ name, desc }) => !table.some((stage) => stage.name === name && stage.desc === desc))

const least = 60
const most = 300

/** The whole number that a text begins with, within the bounds. */
function readWeight(text: string): number | undefined {
  const weight = Number.parseInt(text, 10)
  return Number.isNaN(weight) ? undefined : Math.min(most, Math.max(least, weight))
}

export function typeWeight(stage: ProcessStage, text: string) {
  stage.weightInput = text
  stage.weight = readWeight(text)
}

/** Shows what counts, once the user leaves the field; answers what they should hear about it. */
export function settleWeight(stage: ProcessStage): string | undefined {
  const text = stage.weightInput ?? ''
  stage.weight = readWeight(text)
  if (stage.weight === undefined) stage.weightInput = ''
  else if (text.trim() !== String(stage.weight)) {
    stage.weightInput = String(stage.weight)
    return `体重已调整为 ${stage.weight} 斤（${least}~${most}）`
  }
}
