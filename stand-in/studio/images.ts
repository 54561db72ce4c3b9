/*
 * Starts paid picture jobs from the pictures and words a user sends. Each method picks the fields
 * that hold its pictures and passes them to `startPicture`, which checks them and then stores a
 * job that is ready after 8 seconds.
 */
import { isMarked, isMarkedAddress, mediaRefusals } from '../content'
import { priceOf } from '../points/prices'
import { samplePicture } from '../samples'
import { asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { startJob } from './jobs'

/** Makes a picture after those that the user has sent. */
export function startPicture(
  { account, body }: SignedInCall,
  project: string,
  sent: unknown[],
  result?: string,
) {
  const prompt = asText(body.prompt)
  // An empty text is falsy, so one missing picture is enough to refuse. All checks come before
  // `startJob`, because that takes the points.
  if (!sent.every(asText)) return refuse(400, '请上传图片')
  if (sent.some((url) => isMarkedAddress(asText(url)))) return refuse(2002, mediaRefusals.image!)
  if (isMarked(prompt)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  const { taskId } = startJob(account, {
    cost: priceOf({ project }),
    seconds: 8,
    failure: prompt.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
    record: {
      type: 'image',
      title: 'AI作品',
      project_code: project,
      model_code: project,
      request_params: JSON.stringify(body),
    },
    result: { result_url: result ?? samplePicture(prompt, account.jobs.length) },
  })
  return { task_id: taskId }
}

/** Puts something into the hands or on the body of a model. */
const onModel =
  (project: string, thing: string): ServiceMethods[string] =>
  (call) => {
    // The field's name comes from `thing`: for 'tryon' this reads `clothes_image`, and
    // `startPicture` requires both pictures.
    const { model_image, [thing]: added } = call.body
    return startPicture(call, project, [model_image, added], `/uploads/demo/${project}/result.jpg`)
  }

export const imageMethods: ServiceMethods = {
  'Imitate.Generate': (call) =>
    startPicture(call, asText(call.body.project) || 'imitate', [call.body.image_url]),
  'Handhold.Generate': onModel('handhold', 'product_image'),
  'Tryon.Generate': onModel('tryon', 'clothes_image'),
}
