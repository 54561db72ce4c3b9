import { app } from '@/shell/app'
import { isMotionReduced } from '@/shell/motion'
import type { Round } from './round'

/** Milliseconds for the next character: the more are waiting, the faster they come. */
const usualPace = (waiting: number) => Math.max(15, 40 - Math.floor(waiting / 8))
/** In so many, all that is left comes into view once nothing more will arrive. */
const catchUpTime = 800

/** Brings a reply into view as it arrives, with the screen's frames. Where nobody watches it grow, all is there at once. */
export function startTypewriter(round: Round, onTyped: () => void) {
  let frame = 0
  let typedAt = 0
  let pace = usualPace

  function draw(now: number) {
    frame = 0
    const { reply } = round
    let { shown } = round
    // After a pause, the next character is due at once.
    typedAt ||= now - pace(reply.length - shown)
    for (;;) {
      const time = pace(reply.length - shown)
      if (shown >= reply.length || typedAt + time > now) break
      typedAt += time
      shown += String.fromCodePoint(reply.codePointAt(shown)!).length
    }
    round.shown = shown
    if (shown < reply.length) frame = requestAnimationFrame(draw)
    else rest()
  }
  function rest() {
    typedAt = 0
    onTyped()
  }

  return {
    /** More has arrived. */
    type() {
      if (app.isHidden || isMotionReduced()) this.showAll()
      else frame ||= requestAnimationFrame(draw)
    },
    showAll() {
      cancelAnimationFrame(frame)
      frame = 0
      round.shown = round.reply.length
      rest()
    },
    /** Nothing more will arrive. */
    hurry() {
      const quick = catchUpTime / (round.reply.length - round.shown)
      pace = (waiting) => Math.min(quick, usualPace(waiting))
    },
    stop() {
      cancelAnimationFrame(frame)
    },
  }
}
