/* global registerProcessor, AudioWorkletProcessor, sampleRate */

/** Runs beside the page and hands it the microphone's samples, 20 times a second. */
class Capture extends AudioWorkletProcessor {
  piece = new Float32Array(Math.round(sampleRate / 20))
  filled = 0

  process([[samples]]) {
    for (const sample of samples ?? []) {
      this.piece[this.filled++] = sample
      if (this.filled < this.piece.length) continue
      this.port.postMessage(this.piece)
      this.filled = 0
    }
    return true
  }
}
registerProcessor('capture', Capture)
