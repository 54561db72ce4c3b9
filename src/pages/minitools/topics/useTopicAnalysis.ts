import { computed, reactive, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { sharedNote } from '@/service/session/sharedNote'
import { failureText, showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { type BilledTool, useToolboxBilling } from '../frame/useToolboxBilling'
import { normalizeTopicAnalysis, type TopicAnalysis } from './analysis'
import type { Topic } from './boards'

/** The last ones, the newest first. */
const note = sharedNote<{ analyses: (TopicAnalysis & { topic: string })[] }>('TOPIC_ANALYSES')
const most = 50

/**
 * Paid analyses, one at a time. Each stays with its topic until there is a newer one, also when its page was left
 * meanwhile; one that fails is given back.
 */
export function useTopicAnalysis(tool: BilledTool) {
  const billing = useToolboxBilling(tool)
  const made = computed(() => note.read().analyses ?? [])
  /** Why a topic has no newer one. */
  const faults = reactive<Record<string, string>>({})
  const running = ref<string>()
  const keyOf = ({ source, title }: Topic) => `${source}\n${title}`

  async function ask({ title, source }: Topic): Promise<TopicAnalysis> {
    const answer = await askRecord('Tool.AnalyzeHot', { title, source }, { timeout: 60_000 })
    const analysis = normalizeTopicAnalysis(answer)
    if (analysis.angles.length || analysis.titles.length || analysis.script) return analysis
    throw new ApiError('AI 返回格式异常，请重新拆解')
  }

  async function analyze(topic: Topic) {
    if (running.value) return
    const key = (running.value = keyOf(topic))
    let hasBegun = false
    try {
      hasBegun = await billing.check()
      if (!hasBegun) return
      faults[key] = ''
      const analysis = { topic: key, ...(await ask(topic)) }
      note.change(({ analyses = [] }) => ({
        analyses: [analysis, ...analyses.filter((other) => other.topic !== key)].slice(0, most),
      }))
      billing.finish(undefined, true)
    } catch (error) {
      if (isShortOfPoints(error)) billing.offerPoints(billing.cost)
      else {
        faults[key] = failureText(error, hasBegun ? '拆解失败，请重试' : '网络异常，请稍后重试')
        // Another page tells it better, such as the login.
        if (!faults[key]) showFailure(error, '')
      }
      if (hasBegun) await billing.refund()
    } finally {
      running.value = undefined
    }
  }

  return {
    billing,
    analyze,
    analysisOf: (topic: Topic) => made.value.find((analysis) => analysis.topic === keyOf(topic)),
    faultOf: (topic: Topic) => faults[keyOf(topic)],
    isRunning: (topic: Topic) => running.value === keyOf(topic),
    isBusy: () => running.value !== undefined,
  }
}
