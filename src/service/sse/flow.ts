/**
 * Counts the pieces of a reply by their source and notes when the first one came. At the end,
 * `report` calls it a real stream if it had content and came in more than one piece; otherwise it
 * logs a likely cause, chosen by source and time.
 */
export type PieceSource = 'chunk' | 'progress' | 'state' | 'timer' | 'bridge'

interface Ending {
  hasEvents: boolean
  /** An event other than "done" arrived. */
  hasContent: boolean
  error?: Error
}

/** Follows how a reply arrives, to tell in the console whether it really came as a stream. */
export function watchFlow() {
  const startedAt = Date.now()
  const pieces: Partial<Record<PieceSource, number>> = {}
  let firstAfter: number | undefined

  function whatHeldItBack(endedAfter: number) {
    if (pieces.progress || pieces.state || pieces.timer) return '响应文本没有增长'
    // With the first piece after 200 ms, an end after 1,100 ms is 900 ms later and points to a
    // buffer on the way.
    return endedAfter - (firstAfter ?? 0) > 800 ? '代理或网关缓冲了响应' : '服务端生成完才返回'
  }

  return {
    add(source: PieceSource) {
      firstAfter ??= Date.now() - startedAt
      pieces[source] = (pieces[source] ?? 0) + 1
    },
    report({ hasEvents, hasContent, error }: Ending) {
      const endedAfter = Date.now() - startedAt
      const count = Object.values(pieces).reduce((sum, number) => sum + number, 0)
      const facts = JSON.stringify({ pieces, firstAfter, endedAfter, error: error?.message })
      if (!hasEvents) console.log('[SSE] ❌ 未收到任何流事件', facts)
      else if (hasContent && count > 1) console.log('[SSE] ✅ 真流式', facts)
      else console.warn('[SSE] 回复一次性到达：', whatHeldItBack(endedAfter), facts)
    },
  }
}
