import { pageStack } from '@/shell/pages'
import { handOffs } from '@/shell/pages/handoffs'
import { usePage } from '@/shell/pages/hooks'
import { pageNav } from '@/utils/page'

/** What the assistant hears about a job that it has asked for. A result that no list shows stays with its studio. */
export interface AssistantReport {
  module_code: string
  module_title: string
  module_icon: string
  task_id: string
  query_api?: string
  cost?: number
}

/** The way back to the assistant, for pages that it opens. */
export function useAssistant() {
  const page = usePage()

  /** Answers the assistant and goes back to it; false when this page was opened by somebody else. */
  function answerAssistant({ query_api = 'Video.Query', cost = 0, ...report }: AssistantReport): boolean {
    const context = handOffs.read('$createContext', page)
    if (context?.from !== 'assistant') return false
    handOffs.take('$createContext', page)
    const module_code = context.module_code || report.module_code
    const module_title = context.module_title || report.module_title
    handOffs.write(
      '$createResult',
      { ...report, module_code, module_title, query_api, cost },
      '/pages/assistant/index',
    )
    if (pageStack.top?.id === page.id) pageNav.back()
    return true
  }
  return { answerAssistant }
}
