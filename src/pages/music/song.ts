import { ApiError } from '@/service/http'
import { dialogs } from '@/shell/dialogs'
import { type Check, hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText, type Fields, isYes } from '@/utils/values'
import { newestOffer, type SongOffer, usualOffer } from './songOffer'
import { songPrice, songProject } from './songs'
import { songTemplates } from './songTexts'
import { titleFor } from './songTitle'

/** From a description with lyrics that the service writes, from the user's own lyrics, or without singing. */
export type SongMode = 'inspiration' | 'custom' | 'instrumental'

const songForm = {
  mode: 'inspiration' as SongMode,
  title: '',
  /** The title that the page has given by itself. It follows the words; one that was typed stays. */
  givenTitle: '',
  /** The description or the lyrics. */
  prompt: '',
  /** The box holds more than a first idea, so it can be made into a song. */
  promptReady: false,
  tags: [] as string[],
  model: usualOffer.models[0]!.value,
  gender: 'female',
  offer: usualOffer as SongOffer,
}
export type SongForm = typeof songForm

/** A few words make a poor song, which costs as much as a good one. */
const agreesToShort: Check = async () => {
  const { confirm } = await dialogs.modal({
    title: '提示',
    content: '描述太简单了，建议补充风格、情绪或场景，效果会更好',
    confirmText: '继续生成',
    cancelText: '再补充一下',
  })
  return confirm
}

function settle(form: SongForm) {
  const { models, defaultModel, hasOwnLyrics } = form.offer
  if (!models.some(({ value }) => value === form.model)) form.model = defaultModel || models[0]!.value
  if (form.mode === 'custom' && !hasOwnLyrics)
    Object.assign(form, { mode: 'inspiration', promptReady: false })
  if (form.mode === 'inspiration' && songTemplates.some(({ prompt }) => prompt === form.prompt))
    form.promptReady = true
}

/** A model of an earlier song. It stays at least until the tenant's own offer is there. */
function takeModel(form: SongForm, model: string) {
  const { models } = form.offer
  if (!models.some(({ value }) => value === model))
    form.offer = { ...form.offer, models: [...models, { value: model, label: model }] }
  form.model = model
}

function bodyOf({ mode, title, prompt, tags, model, gender, offer }: SongForm): Fields {
  return {
    title,
    prompt,
    tags: tags.join(', '),
    negative_tags: '',
    model,
    ...(offer.hasVoices && { gender }),
    make_instrumental: Number(mode === 'instrumental'),
    custom_mode: Number(mode === 'custom'),
  }
}

export const song = defineStudio({
  form: songForm,
  projects: [songProject],

  settle,
  /** What is offered may be told late. Whoever gets another song by it must see that first. */
  async measure(form) {
    const chosen = JSON.stringify(bodyOf(form))
    form.offer = (await newestOffer()) ?? form.offer
    settle(form)
    if (JSON.stringify(bodyOf(form)) !== chosen) throw new ApiError('可选项已更新，请确认后再提交')
    if (form.title.trim() && form.title !== form.givenTitle) return
    form.title = form.givenTitle = titleFor(form)
  },
  takes: {
    given(form, { prompt, custom_mode, make_instrumental, ...given }) {
      if (prompt) Object.assign(form, { prompt, promptReady: prompt.trim() !== '' })
      if (isYes(make_instrumental)) form.mode = 'instrumental'
      else if (isYes(custom_mode)) form.mode = 'custom'
      const [title, model, gender] = [given.title, given.model, given.gender].map(asText)
      const tags = Array.isArray(given.tags) ? given.tags.map(asText) : asText(given.tags).split(/[,，]/)
      const styles = tags.map((style) => style.trim()).filter(Boolean)
      if (title && title !== 'AI作品') form.title = title
      if (styles.length) form.tags = [...new Set(styles)]
      if (gender) form.gender = gender
      if (model) takeModel(form, model)
    },
  },

  job(form, prices) {
    const { mode, prompt, promptReady, offer } = form
    const price = songPrice(prices)
    const needsLyrics = mode === 'inspiration' && offer.hasLyrics && !promptReady
    return {
      price,
      checks: [
        needsLyrics && '请先AI生成歌词',
        !prompt.trim() && '请输入描述或歌词',
        mode !== 'custom' && prompt.trim().length < 10 && agreesToShort,
        passesModeration({ prompt }, 'App.Music.create'),
        hasPoints,
      ],
      request: {
        method: 'Music.create',
        body: bodyOf(form),
      },
      loading: '任务创建中...',
      failed: '生成失败',
      success: {
        text: '您的音乐任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        clears: ['prompt', 'title', 'promptReady'],
        cleared: '已清空',
      },
      works: { nav: 'music' },
      report: {
        module_code: 'music',
        module_title: 'AI音乐',
        module_icon: '🎵',
        query_api: 'App.Music.query',
        cost: price,
      },
    }
  },
})
