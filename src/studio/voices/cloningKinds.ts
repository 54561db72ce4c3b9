import { megabyte } from '@/media/upload'
import type { ExplainedRefusal } from '@/service/explainedRefusals'
import type { PickedFile, Refuse } from '@/shell/media'
import { dubbingTexts, readingTexts } from './readingTexts'

/** What a page asks of the samples from which it has voices cloned. */
export interface VoiceCloningKind {
  /** Read aloud while recording. */
  texts: readonly string[]
  /** File endings, without dots. */
  sounds: readonly string[]
  refuseSound?: Refuse
  refuseVideo?: Refuse
  /** The user names the voice and confirms their right to it. Otherwise only a name is proposed. */
  asksRights?: boolean
  /** What the name is called. */
  nameTitle: string
  proposeName: (now?: Date) => string
  done: string
  refusals: readonly ExplainedRefusal[]
}

const endsWith = ({ name }: PickedFile, endings: readonly string[]) =>
  endings.some((ending) => name.toLowerCase().endsWith(`.${ending}`))

const sounds = ['mp3', 'wav', 'm4a', 'aac', 'ogg', 'flac']

export const digitalHumanVoices: VoiceCloningKind = {
  texts: readingTexts,
  sounds,
  refuseSound: (file) =>
    (!endsWith(file, sounds) && '请选择音频文件（MP3、WAV、M4A等）') ||
    (file.size > 10 * megabyte && '音频文件过大，最大支持10MB。'),
  refuseVideo(file) {
    const { size, duration = 0 } = file
    if (!endsWith(file, ['mp4', 'mov'])) return '仅支持 MP4、MOV 格式'
    if (size > 200 * megabyte) return `视频文件大小为 ${(size / megabyte).toFixed(2)}MB，最大支持200MB。`
    return duration > 60 && `视频时长为 ${Math.round(duration)} 秒，最长不得超过60秒。请剪辑后再上传。`
  },
  asksRights: true,
  nameTitle: '音色名称',
  proposeName: () => `音色${1000 + Math.floor(Math.random() * 9000)}`,
  done: '提交成功',
  refusals: [
    {
      words: /Audio\.DecoderError|no valid audio stream/,
      title: '音频格式错误',
      text: '音频文件无法识别，请确保：\n1. 使用 MP3/WAV/M4A 格式\n2. 音频清晰无损坏\n3. 时长30秒以上',
    },
    {
      words: /静音|AudiosilentError|silent audio/,
      title: '未检测到有效声音',
      text: '上传的音频为静音文件，未包含有效人声。\n\n请重新录制或上传包含清晰说话声音的音频文件，确保：\n1. 录音环境安静、无杂音\n2. 说话声音清晰、音量适中\n3. 音频时长不少于3秒',
    },
    {
      words: /AudioShortError|too short/,
      title: '音频时长不足',
      text: '上传的音频时长太短，百炼音色克隆要求音频时长至少10秒。\n\n请重新录制或上传更长的音频，确保：\n1. 时长不少于10秒\n2. 音频中持续有说话声音\n3. 录音环境安静、无杂音',
    },
  ],
}

const dubbingVideos = ['mp4', 'mov', 'avi', 'mkv', 'flv']
const twoDigits = (number: number) => String(number).padStart(2, '0')

/** Only the service says what is too long or too large here. */
export const dubbingVoices: VoiceCloningKind = {
  texts: dubbingTexts,
  sounds: ['mp3', 'wav', 'm4a', 'aac'],
  refuseVideo: (file) => !endsWith(file, dubbingVideos) && '仅支持 MP4、MOV、AVI、MKV、FLV 格式',
  nameTitle: '声音名称',
  proposeName(now = new Date()) {
    const clock = [now.getHours(), now.getMinutes()].map(twoDigits).join(':')
    return `我的声音 ${now.getMonth() + 1}/${now.getDate()} ${clock}`
  },
  done: '声音复刻成功',
  refusals: [
    {
      words: /DecoderError|no valid audio/,
      title: '音频格式错误',
      text: '音频文件无法识别，请确保使用清晰音频，时长10秒以上',
    },
  ],
}
