import { ShellFailure } from '../failure'
import { fontOf, type Jobs, jobs } from './paint'
import type { Answer } from './worker'
// oxlint-disable-next-line import/default -- Vite makes it.
import DrawingWorker from './worker?worker&inline'

export type { Box, Picture, PictureFile, Size } from './paint'

type Run = <Name extends keyof Jobs>(name: Name, given: Parameters<Jobs[Name]>[0]) => ReturnType<Jobs[Name]>

/** Draws beside the page, which stays quick meanwhile. A photo that cannot be read rejects. */
export const drawing = {
  files: (pictures: Parameters<Jobs['files']>[0]) => inTurn(() => run('files', pictures)),
  pixels: (picture: Parameters<Jobs['pixels']>[0]) => inTurn(() => run('pixels', picture)),
}

/** How wide a text becomes; 0 when it cannot be measured. */
export function textWidth(words: string, size: number): number {
  const pen = document.createElement('canvas').getContext('2d')
  if (!pen) return 0
  pen.font = fontOf(size)
  return pen.measureText(words).width
}

let last: Promise<unknown> = Promise.resolve()

/** One job at a time: each may need the memory of a large photo. */
function inTurn<Result>(job: () => Promise<Result>): Promise<Result> {
  const turn = last.then(job)
  last = turn.catch(() => undefined)
  return turn
}

const runHere: Run = (name, given) => jobs[name](given as never) as never

/** Older iPhones can draw only on the page itself. */
let hasWorkers = typeof OffscreenCanvas !== 'undefined'
let worker: Worker | undefined
let idleTimer: ReturnType<typeof setTimeout> | undefined

function endWorker() {
  worker?.terminate()
  worker = undefined
}

const runInWorker: Run = (name, given) => {
  clearTimeout(idleTimer)
  const hired = (worker ??= new DrawingWorker())
  return new Promise((resolve, reject) => {
    hired.onmessage = ({ data }: MessageEvent<Answer>) =>
      'fault' in data ? reject(new ShellFailure('drawing', data.fault)) : resolve(data.result)
    // It did not even start, and would not the next time.
    hired.onerror = () => {
      hasWorkers = false
      resolve(runHere(name, given))
    }
    hired.postMessage({ name, given })
  }).finally(() => {
    // Its memory goes back to the phone.
    idleTimer = setTimeout(endWorker, 10_000)
  }) as never
}

const run: Run = (name, given) => (hasWorkers ? runInWorker : runHere)(name, given)
