/*
 * Defines the studio that makes a photo speak with a recorded or picked sound. `takes.given` fills
 * the form from the values of an earlier job, and `job` turns the form into price, checks, request
 * and texts. Both rely on the same convention: a length of 0 stands for a sound that was not
 * recorded.
 */
import type { Clip } from '@/media/upload/clips'
import { lengthRates, priceByLength } from '@/points/priceByLength'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'

/** What the person on the photo shall say. Only a recording is paid by its length. */
export interface DrivingSound extends Clip {
  isRecorded?: boolean
}

const talkingPhotoForm = {
  images: [] as string[],
  sound: [] as DrivingSound[],
  isRecording: false,
  prompt: '',
  aspect_ratio: '9:16',
  quality: 'std' as 'std' | 'high',
}

export const talkingPhoto = defineStudio({
  form: talkingPhotoForm,
  takes: {
    given(form, { prompt, face_image, sounds: [sound] }) {
      if (prompt) form.prompt = prompt
      // One photo takes the place of the whole list. Values that are missing leave the form as it
      // is.
      if (face_image) form.images = [asText(face_image)]
      // Only a recording was sent with its length.
      if (sound) form.sound = [{ ...sound, isRecorded: Boolean(sound.seconds) }]
    },
  },

  job({ images, sound: [sound], isRecording, prompt, aspect_ratio, quality }) {
    const rate = quality === 'high' ? lengthRates.finePortrait : lengthRates.portrait
    // Begun seconds count in full: 12.1 become 13. A picked file, a missing sound and a recording
    // without a length all give 0.
    const seconds = sound?.isRecorded ? Math.ceil(sound.seconds ?? 0) : 0
    const price = priceByLength(rate, seconds)?.total
    // A JSON text with at most one photo, "[]" without any. The same text is checked and sent, so
    // what was checked is what is ordered.
    const portrait = JSON.stringify(images.slice(0, 1))
    const sayings = { audio_url: sound?.url, _skip_media_precheck: false }
    return {
      price,
      checks: [
        !images[0] && '请上传人物照片',
        isRecording && '正在录音，请先停止录制',
        !sound && '请上传音频文件，数字人需要音频来驱动口型动作',
        passesModeration({ prompt, images: portrait }),
        passesModeration(sayings, 'Video.Create.Audio'),
        hasPoints,
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: `kling-avatar-${quality}`,
          prompt,
          images: portrait,
          aspect_ratio,
          audio_url: sound?.url,
          audio_duration: seconds,
          points_cost: price,
          project: 'avatar_digital_human',
          is_notice: 0,
        },
      },
      success: {
        title: '任务已提交',
        text: '视频正在生成中，请稍后前往作品页查看结果。',
        clears: [],
        cleared: '可继续生成',
      },
      works: { nav: 'digital_human', delay: 150 },
      report: {
        module_code: 'digital_human',
        module_title: '数字人口播',
        module_icon: '🤖',
        query_api: 'DigitalHuman.queryVideoRetalk',
      },
    }
  },
})
