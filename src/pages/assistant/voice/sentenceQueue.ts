/** Sentences of a reply, each a sound file, which arrive one by one and not always in order. */
interface Player {
  play(url: string): void
  onEnd(): void
}

/** Missing for so long, a sentence is passed over: as long as others come, and once nothing comes at all. */
const patience = 8000
const silence = 2500

export function startQueue({ play, onEnd }: Player) {
  /** An address, or "" for one that has no sound. */
  const sentences: (string | undefined)[] = []
  let place = 0
  let isPlaying = false
  let hasStarted = false
  let isDone = false
  let isOver = false
  let wasRetried = -1
  let wasHeard = false
  let lastNews = Date.now()
  let waiting: ReturnType<typeof setTimeout> | undefined

  /** The first one waits a moment for the second, so that they follow each other without a gap. */
  const isReady = () => hasStarted || isDone || sentences[place + 1] !== undefined

  function go(isLate = false) {
    if (isPlaying || isOver) return
    while (sentences[place] === '' || (isDone && place < sentences.length && sentences[place] === undefined))
      place++
    const url = sentences[place]
    if (url && (isReady() || isLate)) {
      clearTimeout(waiting)
      waiting = undefined
      isPlaying = hasStarted = true
      return play(url)
    }
    if (isDone && !url) return end()
    waiting ??= setTimeout(look, url ? 3000 : silence, Date.now())
  }
  /** Still nothing: wait on while there is news, else go on without it. */
  function look(since: number) {
    waiting = undefined
    if (sentences[place]) return go(true)
    const now = Date.now()
    if (now - lastNews < silence && now - since < patience) {
      waiting = setTimeout(look, silence, since)
      return
    }
    if (sentences.length > place + 1) sentences[place] = ''
    go()
  }
  function end() {
    isOver = true
    clearTimeout(waiting)
    onEnd()
  }

  return {
    /** An empty address: this sentence has no sound. */
    add(index: number, url: string) {
      lastNews = Date.now()
      sentences[index] ||= url
      go()
    },
    /** The player has come to the end of a sentence, or could not play it: then it tries once more. */
    next(hasFailed = false) {
      if (!isPlaying) return
      isPlaying = false
      if (hasFailed && wasRetried !== place) {
        wasRetried = place
        return go()
      }
      wasHeard ||= !hasFailed
      place++
      go()
    },
    /** No more will come. */
    finish() {
      isDone = true
      clearTimeout(waiting)
      waiting = undefined
      go()
    },
    stop() {
      isOver = true
      clearTimeout(waiting)
    },
    /** At least one has been played to its end. */
    wasHeard: () => wasHeard,
  }
}
export type SentenceQueue = ReturnType<typeof startQueue>
