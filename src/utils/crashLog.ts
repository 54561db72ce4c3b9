import type { App } from 'vue'
import { wasCancelled } from '@/shell/failure'
import { storage } from '@/shell/storage'

const mostLines = 300
const lines: string[] = []

/** Adds a line to the list of this run's errors. */
export function appendCrashLog(text: string) {
  lines.push(`${Date.now()} ${text}`)
  lines.splice(0, lines.length - mostLines)
  storage.set('_CRASH_LOG', lines)
}

function textOf(value: unknown): string {
  try {
    return String(value)
  } catch {
    return typeof value // Some objects have no text.
  }
}

export function startCrashLog() {
  const write = console.error
  console.error = (...values: unknown[]) => {
    appendCrashLog(`console.error: ${values.map((value) => textOf(value).slice(0, 200)).join(' ')}`)
    write(...values)
  }
  appendCrashLog('app start')
}

export function catchViewErrors(app: App) {
  app.config.errorHandler = (error, component, info) => {
    // A step back ends what the page was waiting for.
    if (wasCancelled(error)) return
    const name = component?.$options.name ?? component?.$options.__name ?? 'anonymous'
    appendCrashLog(`view error: ${String(error).slice(0, 300)} | component=${name} | info=${info}`)
    console.error(error, name, info)
  }
}
