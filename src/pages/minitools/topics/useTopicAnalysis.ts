import { reactive, ref } from 'vue'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { failureText } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { type BilledTool, useToolboxBilling } from '../frame/useToolboxBilling'
import { normalizeTopicAnalysis, type TopicAnalysis } from './analysis'
import type { Topic } from './boards'

interface Outcome {
  analysis?: TopicAnalysis
  fault?: string
}

/**
 * Paid analyses, one at a time. Each stays with its topic while the page is open, whatever is opened or closed
 * meanwhile; one that fails is given back.
 */
export function useTopicAnalysis(tool: BilledTool) {
  const billing = useToolboxBilling(tool)
  const outcomes = reactive(new Map<string, Outcome>())
  const running = ref<string>()
  const keyOf = ({ source, title }: Topic) => `${source}\n${title}`

  async function ask({ title, source }: Topic): Promise<Outcome> {
    try {
      const answer = await askRecord('Tool.AnalyzeHot', { title, source }, { timeout: 60_000 })
      const analysis = normalizeTopicAnalysis(answer)
      if (analysis.angles.length || analysis.titles.length || analysis.script) return { analysis }
      throw new ApiError('AI 返回格式异常，请重新拆解')
    } catch (error) {
      if (isShortOfPoints(error)) billing.offerPoints(billing.cost)
      const fault = isShortOfPoints(error) ? '' : failureText(error, '拆解失败，请重试')
      await billing.refund()
      return { fault }
    }
  }

  async function analyze(topic: Topic) {
    if (running.value) return
    const key = (running.value = keyOf(topic))
    try {
      if (!(await billing.check())) return
      outcomes.delete(key)
      outcomes.set(key, await ask(topic))
    } catch (error) {
      outcomes.set(key, { fault: failureText(error, '网络异常，请稍后重试') })
    } finally {
      running.value = undefined
    }
  }

  return {
    billing,
    analyze,
    outcomeOf: (topic: Topic) => outcomes.get(keyOf(topic)) ?? {},
    isRunning: (topic: Topic) => running.value === keyOf(topic),
    isBusy: () => running.value !== undefined,
  }
}
