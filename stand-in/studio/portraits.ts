/*
 * Sells portraits in two steps: a face model is trained from uploaded photos, then a picture is
 * made with it from a template. Both steps go through start, which compares the balance with a
 * flat price and begins a job. The model has no store of its own: it is the training job, found
 * again among the jobs of the account, and the id of that job serves as the model id.
 */
import { flatPrices } from '../points/prices'
import { sample } from '../samples'
import {
  asNumber,
  asText,
  refuse,
  refuseInside,
  type PublicMethods,
  type ServiceMethods,
  type SignedInCall,
} from '../service'
import { jobRecord, startJob } from './jobs'

const categories = ['职场', '国风', '旅行'].map((name, index) => ({ id: index + 1, name }))

/**
 * A category_id is a place in the list above, counted from 1, so a new order of the names moves
 * templates to other categories. An id of 0 matches none and leaves category_name undefined.
 */
const templates = [
  { title: '清新形象照', category_id: 1, picture: 'girl' },
  { title: '水墨江南', category_id: 2, picture: 'ink' },
  { title: '雪山湖畔', category_id: 3, picture: 'lake' },
  { title: '落日海岸', category_id: 3, picture: 'sea' },
  { title: '霓虹雨夜', category_id: 0, picture: 'neon' },
].map(({ picture, ...template }, index) => ({
  ...template,
  id: index + 1,
  image_url: sample(`${picture}.webp`),
  category_name: categories.find(({ id }) => id === template.category_id)?.name,
}))

export const portraitTemplateMethods: PublicMethods = {
  'AiPhoto.GetTemplates': () => ({ categories, templates }),
}

/**
 * Serves as the key of the price, as the code of the job and as what modelOf looks for, so all
 * three must agree.
 */
const training = 'ai_photo_train'

interface Order {
  model_code: keyof typeof flatPrices
  title: string
  seconds: number
  picture: string
}

/** Either step is a work of its own. These methods have a code of their own for missing points. */
function start({ account, body }: SignedInCall, { model_code, title, seconds, picture }: Order) {
  const cost = flatPrices[model_code]
  // The refusal is returned and not thrown, so callers look for taskId before they use the job. A
  // balance equal to the cost is enough.
  if (account.points < cost) return refuseInside(2002, `本次需要 ${cost} 积分，余额不够`)
  const record = {
    type: 'image',
    title,
    project_code: 'ai_photo',
    model_code,
    request_params: JSON.stringify(body),
  }
  return startJob(account, { cost, seconds, record, result: { result_url: picture } })
}

/** The newest face model of the account. */
function modelOf({ account, now }: SignedInCall) {
  // The search stops at the first match, so a new training hides the model before it.
  const job = account.jobs.find(({ record }) => record.model_code === training)
  if (!job) return null
  const { status } = jobRecord(job, now)
  return { model_id: job.id, status: status === 'success' ? 'completed' : 'training' }
}

function photosOf(text: unknown): string[] {
  try {
    // The photos come as JSON text. Broken text or anything but a list ends as an empty list,
    // which the count in TrainModel then refuses.
    const photos: unknown = JSON.parse(asText(text))
    return Array.isArray(photos) ? photos.map(asText).filter(Boolean) : []
  } catch {
    return []
  }
}

export const portraitMethods: ServiceMethods = {
  'AiPhoto.GetMyModel': (call) => ({ model: modelOf(call) }),
  'AiPhoto.TrainModel': (call) => {
    const photos = photosOf(call.body.photos)
    // Both bounds are allowed. Blank entries are gone by now, so ten photos with one blank count
    // as nine. The lower bound also ensures that photos[0] exists below.
    if (photos.length < 10 || photos.length > 20) return refuse(400, '请上传 10-20 张照片')
    const job = start(call, { model_code: training, title: '数字分身', seconds: 600, picture: photos[0]! })
    return 'taskId' in job ? { model_id: job.id } : job
  },
  'AiPhoto.Generate': (call) => {
    const template = templates.find(({ id }) => id === asNumber(call.body.template_id))
    const model = modelOf(call)
    if (!template) return refuse(404, '模板不存在')
    // An account without a model fails the first test, and the id of an older model fails the
    // second.
    if (model?.status !== 'completed' || model.model_id !== asNumber(call.body.model_id))
      return refuse(400, '数字分身尚未就绪')
    const { title, image_url } = template
    const job = start(call, { model_code: 'ai_photo_gen', title, seconds: 30, picture: image_url })
    return 'taskId' in job ? { task_id: job.taskId } : job
  },
}
