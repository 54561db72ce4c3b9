/*
 * Runs the drawing job that a message names and posts back its result or its fault.
 */
import { type Jobs, jobs } from './paint'

export interface Order<Name extends keyof Jobs = keyof Jobs> {
  name: Name
  given: Parameters<Jobs[Name]>[0]
}
export type Answer = { result: unknown } | { fault: string }

addEventListener('message', async ({ data: { name, given } }: MessageEvent<Order>) => {
  const answer = (data: Answer) => postMessage(data)
  try {
    answer({ result: await jobs[name](given as never) })
  } catch (error) {
    // Without this, a failed job would leave its caller waiting.
    answer({ fault: String(error) })
  }
})
