import { ShellFailure } from '../failure'
import capture from './capture.js?url&no-inline'

export interface Microphone {
  /** Samples a second: the wanted ones, except where the browser cannot convert them. */
  rate: number
  close(): void
}

interface Listener {
  onSamples: (samples: Float32Array<ArrayBuffer>) => void
  /** The phone has taken it away. */
  onEnd?: () => void
}

const reasons = new Map([
  ['NotAllowedError', 'denied'],
  // During a call, or while another app records.
  ['NotReadableError', 'busy'],
])

/** Opens the microphone. Only a context that is made in the user's tap may run on an iPhone. */
export async function openMicrophone(wanted: number, listener: Listener): Promise<Microphone> {
  if (!navigator.mediaDevices || !window.AudioWorkletNode) throw new ShellFailure('record', 'not available')
  let context = new AudioContext({ sampleRate: wanted })
  let stream: MediaStream | undefined
  let node: AudioWorkletNode | undefined
  const close = () => {
    if (node) node.port.onmessage = null
    for (const track of stream?.getTracks() ?? []) track.stop()
    void context.close()
  }
  try {
    context.resume().catch(() => undefined)
    // Phones record as through a telephone when they are to suppress an echo.
    stream = await navigator.mediaDevices.getUserMedia({ audio: { echoCancellation: false } })
    let source: MediaStreamAudioSourceNode
    try {
      source = context.createMediaStreamSource(stream)
    } catch {
      // Firefox takes the microphone only at its own rate.
      void context.close()
      context = new AudioContext()
      source = context.createMediaStreamSource(stream)
    }
    await context.audioWorklet.addModule(capture)
    node = new AudioWorkletNode(context, 'capture', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
    })
    node.port.onmessage = ({ data }: MessageEvent<Float32Array<ArrayBuffer>>) => listener.onSamples(data)
    source.connect(node)
    stream.getAudioTracks()[0]!.onended = () => listener.onEnd?.()
    return { rate: context.sampleRate, close }
  } catch (error) {
    close()
    const reason = reasons.get((error as Error).name) ?? 'not available'
    throw new ShellFailure('record', reason, undefined, error)
  }
}
