import { computed, reactive } from 'vue'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { sharedNote } from '@/service/session/sharedNote'
import { failureText, showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { pageStack } from '@/shell/pages'
import { usePage } from '@/shell/pages/hooks'
import { useSingleWork } from '@/studio/singleWork'
import { tellEnd } from '../frame/tellEnd'
import { type BilledTool, useToolboxBilling } from '../frame/useToolboxBilling'
import { normalizeTopicAnalysis, type TopicAnalysis } from './analysis'
import type { Topic } from './boards'

/** An analysis keeps its topic, which may leave the list. */
interface Made extends TopicAnalysis {
  topic: Topic
  toolId: string
  /** Milliseconds. */
  at: number
}
/** The last ones, the newest first. */
const note = sharedNote<{ analyses: Made[] }>('TOPIC_ANALYSES')
const most = 50
const day = 86_400_000
const keyOf = ({ source, title }: Topic) => `${source}\n${title}`
/** Why a topic has no newer one. */
const faults = reactive<Record<string, string>>({})

/**
 * Paid analyses, one at a time on all visits. Each stays with its topic until there is a newer one; one that fails is
 * given back.
 */
export function useTopicAnalysis(tool: BilledTool) {
  const page = usePage()
  const billing = useToolboxBilling(tool)
  const made = computed(() => note.read().analyses ?? [])
  const work = useSingleWork(tool.toolId)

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
      const analysis = { topic, toolId: tool.toolId, at: Date.now(), ...(await ask(topic)) }
      note.change(({ analyses = [] }) => ({
        analyses: [analysis, ...analyses.filter((other) => keyOf(other.topic) !== key)].slice(0, most),
      }))
      billing.finish()
      if (!pageStack.isOpen(page.id)) tellEnd(tool, page)
    } catch (error) {
      if (isShortOfPoints(error)) billing.offerPoints(billing.cost)
      else {
        faults[key] = failureText(error, hasBegun ? '拆解失败，请重试' : '网络异常，请稍后重试')
        // Another page tells it better, such as the login.
        if (!faults[key]) showFailure(error, '')
      }
      if (hasBegun) void billing.refund()
    }
  }

  return {
    billing,
    analyze: (topic: Topic) => work.run(keyOf(topic), () => analyze(topic)),
    analysisOf: (topic: Topic) => made.value.find((analysis) => keyOf(analysis.topic) === keyOf(topic)),
    /** Those of the last day that have an analysis and are not in this list. */
    topicsBeside(list: Topic[]): Topic[] {
      const listed = new Set(list.map(keyOf))
      return made.value
        .filter(({ toolId, at }) => toolId === tool.toolId && at > Date.now() - day)
        .map(({ topic }) => topic)
        .filter((topic) => !listed.has(keyOf(topic)))
    },
    faultOf: (topic: Topic) => faults[keyOf(topic)],
    isRunning: (topic: Topic) => work.about.value === keyOf(topic),
    isForAnother: (topic: Topic) => ![undefined, keyOf(topic)].includes(work.about.value),
    isBusy: () => work.isBusy.value,
  }
}
