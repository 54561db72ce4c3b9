/** A voice as the service lists it: public, cloned by the user, or an audio that they have saved. */
export interface VoiceItem {
  id?: number | string
  /** What the service speaks with; a saved audio has none. */
  voice_id?: string
  voice_name?: string
  name?: string
  voice_desc?: string
  remark?: string
  desc?: string
  avatar?: string
  /** Of a public voice, such as "zhenren". */
  category?: string
  /** "upload" for a saved audio. */
  source?: string
  /** Of a saved audio. */
  audio_url?: string
  /** Ready samples. */
  sample_url?: string
  preview_url?: string
}

/** Tells voices apart, also those without a voice id. */
export const voiceKey = ({ voice_id, id }: VoiceItem) => voice_id || `upload_${id}`

/** It speaks no script: it is what was said once. */
export const isSavedAudio = ({ voice_id }: VoiceItem) => !voice_id
