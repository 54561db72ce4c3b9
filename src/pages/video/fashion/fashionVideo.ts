import { roundPoints } from '@/points/points'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber, asText, type Fields } from '@/utils/values'

/** A model or a scene: one of the catalogue, or the user's own picture, which has no id. */
export interface Asset {
  id: number
  name: string
  image: string
  category: string
}
/** What the model does. The user's own is either a text or a video. */
export interface Action extends Asset {
  video: string
  prompt: string
  /** Of its video; 0 where nobody knows it. */
  seconds: number
}

const nothing = { id: 0, name: '', image: '', category: '' }
export const ownPicture = (image: string): Asset => ({ ...nothing, image })
export const ownAction = (own: Partial<Action>): Action => ({
  ...nothing,
  video: '',
  prompt: '',
  seconds: 0,
  ...own,
})

/** An earlier order names what it took from the catalogue by its id alone; the page's rows know the rest. */
function chosenIn(order: Fields, kind: 'model' | 'scene' | 'action') {
  const id = asNumber(order[`${kind}_id`])
  const image = asText(order[`custom_${kind}_url`])
  return id || image ? [{ ...nothing, id, image }] : []
}

/** Clothes on a model, in a scene, in motion. */
export const fashionVideo = defineStudio({
  form: {
    images: [] as string[],
    model: [] as Asset[],
    scene: [] as Asset[],
    action: [] as Action[],
    duration: 5,
    modelTab: 'all',
    sceneTab: 'all',
  },
  projects: ['kling'],
  remembers: { key: 'kelingmix_user_prefs', fields: { duration: true, modelTab: true, sceneTab: true } },
  takes: {
    given(form, { id, prompt, images, clips: [clip], ...order }) {
      if (prompt) form.action = [ownAction({ prompt })]
      if (clip) form.action = [ownAction({ video: clip.url })]
      form.model = chosenIn(order, 'model')
      form.scene = chosenIn(order, 'scene')
      const [action] = chosenIn(order, 'action')
      if (action) form.action = [{ ...ownAction({}), ...action }]
      // The picture of a template is a result, and no clothes. Only templates have an id.
      if (!id) form.images = images
    },
  },

  job({ images, model: [model], scene: [scene], action: [action], duration }, prices) {
    const configured = prices.value(['kling', 'combo', 'kling-mix_per_second'])
    // Only a text can make it free.
    const perSecond = configured ? asNumber(configured, 4) : 4
    const price = roundPoints(perSecond * (action?.seconds || duration))
    const action_prompt = action ? action.prompt.trim() || action.name : ''
    return {
      price,
      checks: [
        !images.length && '请上传参考图',
        !model && '请选择模特',
        !scene && '请选择场景',
        !(action && (action.id || action.video || action_prompt)) && '请选择动作',
        hasPoints,
        passesModeration({ action_prompt }, 'Template.generate'),
      ],
      loading: '任务创建中...',
      request: {
        method: 'Template.generate',
        body: {
          model_id: model?.id ?? 0,
          scene_id: scene?.id ?? 0,
          action_id: action?.id ?? 0,
          action_prompt,
          action_video_url: action?.video ?? '',
          ref_images: JSON.stringify(images),
          custom_model_url: model && !model.id ? model.image : '',
          custom_scene_url: scene && !scene.id ? scene.image : '',
          duration,
          aspect_ratio: '9:16',
          points_cost: price,
          _skip_media_precheck: true,
        },
        takesZero: true,
        shortCode: 2002,
      },
      success: {
        text: '您的拼装视频任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        clears: ['images', 'model', 'scene', 'action'],
      },
      works: { nav: 'works' },
    }
  },
})
