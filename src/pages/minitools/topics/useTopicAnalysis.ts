import { computed, reactive } from 'vue'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { sharedNote } from '@/service/session/sharedNote'
import { failureText, showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { useSingleWork } from '@/studio/singleWork'
import { type BilledTool, useToolboxBilling } from '../frame/useToolboxBilling'
import { normalizeTopicAnalysis, type TopicAnalysis } from './analysis'
import type { Topic } from './boards'

/** The last ones, the newest first. */
const note = sharedNote<{ analyses: (TopicAnalysis & { topic: string })[] }>('TOPIC_ANALYSES')
const most = 50
/** Why a topic has no newer one. */
const faults = reactive<Record<string, string>>({})

/**
 * Paid analyses, one at a time on all visits. Each stays with its topic until there is a newer one; one that fails is
 * given back.
 */
export function useTopicAnalysis(tool: BilledTool) {
  const billing = useToolboxBilling(tool)
  const made = computed(() => note.read().analyses ?? [])
  const work = useSingleWork(tool.toolId)
  const keyOf = ({ source, title }: Topic) => `${source}\n${title}`

  async function ask({ title, source }: Topic): Promise<TopicAnalysis> {
    const answer = await askRecord('Tool.AnalyzeHot', { title, source }, { timeout: 60_000 })
    const analysis = normalizeTopicAnalysis(answer)
    if (analysis.angles.length || analysis.titles.length || analysis.script) return analysis
    throw new ApiError('AI 返回格式异常，请重新拆解')
  }

  async function analyze(topic: Topic) {
    const key = keyOf(topic)
    let hasBegun = false
    try {
      hasBegun = await billing.check()
      if (!hasBegun) return
      faults[key] = ''
      const analysis = { topic: key, ...(await ask(topic)) }
      note.change(({ analyses = [] }) => ({
        analyses: [analysis, ...analyses.filter((other) => other.topic !== key)].slice(0, most),
      }))
      billing.finish()
    } catch (error) {
      if (isShortOfPoints(error)) billing.offerPoints(billing.cost)
      else {
        faults[key] = failureText(error, hasBegun ? '拆解失败，请重试' : '网络异常，请稍后重试')
        // Another page tells it better, such as the login.
        if (!faults[key]) showFailure(error, '')
      }
      if (hasBegun) await billing.refund()
    }
  }

  return {
    billing,
    analyze: (topic: Topic) => work.run(keyOf(topic), () => analyze(topic)),
    analysisOf: (topic: Topic) => made.value.find((analysis) => analysis.topic === keyOf(topic)),
    faultOf: (topic: Topic) => faults[keyOf(topic)],
    isRunning: (topic: Topic) => work.about.value === keyOf(topic),
    isBusy: () => work.isBusy.value,
  }
}
