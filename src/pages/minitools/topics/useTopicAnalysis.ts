import { reactive, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { failureText } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { type BilledTool, useToolboxBilling } from '../frame/useToolboxBilling'
import { useToolForm } from '../parts/useToolForm'
import { normalizeTopicAnalysis, type TopicAnalysis } from './analysis'
import type { Topic } from './boards'

/**
 * Paid analyses, one at a time. Each stays with its topic until there is a newer one, whatever is opened or closed
 * meanwhile; one that fails is given back.
 */
export function useTopicAnalysis(tool: BilledTool) {
  const billing = useToolboxBilling(tool)
  const made = useToolForm<{ analyses: Record<string, TopicAnalysis> }>({ analyses: {} })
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
      made.analyses[key] = await ask(topic)
      billing.finish()
    } catch (error) {
      if (isShortOfPoints(error)) billing.offerPoints(billing.cost)
      else faults[key] = failureText(error, hasBegun ? '拆解失败，请重试' : '网络异常，请稍后重试')
      if (hasBegun) await billing.refund()
    } finally {
      running.value = undefined
    }
  }

  return {
    billing,
    analyze,
    analysisOf: (topic: Topic) => made.analyses[keyOf(topic)],
    faultOf: (topic: Topic) => faults[keyOf(topic)],
    isRunning: (topic: Topic) => running.value === keyOf(topic),
    isBusy: () => running.value !== undefined,
  }
}
