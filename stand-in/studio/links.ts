import { prices } from '../points/prices'
import { sampleClip, samplePicture } from '../samples'
import { asText, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { pause, type Account } from '../state'
import { startJob } from './jobs'

/** What is said in the sample clips. */
const speeches: [RegExp, string][] = [
  [
    /猫|cat/i,
    '你家的猫也这样吗？一听见开罐头的声音，马上抬头看你，装得比谁都乖。吃完以后呢？转身就走，头都不回。',
  ],
  [/水墨|国风/, '一笔山，一笔水，一叶小舟。好的国风画面不用填满，留白的地方，才是观众自己的江湖。'],
  [/湖|雪山/, '凌晨五点的湖边，风是停的，雪山倒映在水里。别急着拍照，先站一分钟，你会记得更久。'],
  [
    /^/,
    '三招拍好海边日落：第一，提前半小时到；第二，让太阳落在画面的三分之一处；第三，等船经过再按快门。收藏起来，周末就去试试。',
  ],
]

/** Some videos are silent. */
export const speechIn = (link: string) =>
  link.includes('无声') ? '' : speeches.find(([words]) => words.test(link))![1]

/** The same machine by its other name: a browser plays media from there, but lets no page read them. */
export function foreign(site: string, path: string) {
  const host = site.includes('localhost') ? '127.0.0.1' : 'localhost'
  return `${site.replace(/127\.0\.0\.1|localhost/, host)}${path}?closed=1`
}

/** Users send a link or the whole message around it. */
export function messageIn({ videoUrl, content }: SignedInCall['body']) {
  const message = asText(videoUrl ?? content)
  if (!/https?:\/\/\S/.test(message)) throw refuse(400, '未识别到视频链接，请检查后重试')
  return message
}

/** The answer is the result. The works leave such a job out, the list of all jobs has it. */
function bill(
  account: Account,
  [project, model, model_name]: [keyof typeof prices, string, string],
  link: string,
  result: object,
) {
  const record = { type: 'ai_tool', project_code: project, model_code: model, model, model_name }
  startJob(account, {
    cost: prices[project]!.action!.default!,
    seconds: 0,
    record: { ...record, request_params: JSON.stringify({ video_url: link }) },
    result: { ...result },
  })
}

/** What becomes of share links. Words in a link tell what it leads to; README.md lists them. */
export const linkMethods: ServiceMethods = {
  'Generate.extractVideoText': async ({ account, client, body }) => {
    const link = messageIn(body)
    await pause(client, 2000)
    const text = speechIn(link)
    if (text) bill(account, ['extract_video_text', 'transcript', '视频文案提取'], link, {})
    return { data: { text, source: 'speech' } }
  },

  'Generate.removeWatermark': async ({ account, client, body, site }) => {
    const link = messageIn(body)
    await pause(client, 1500)
    if (link.includes('直播')) return { data: { _code_204: 1 } }
    if (link.includes('已删除')) return { data: {} }
    const clip = sampleClip(link)
    const isSet = link.includes('图集')
    bill(account, ['remove_watermark', 'remove_watermark', '视频去水印'], link, {
      cover_url: clip.cover_url,
      ...(!isSet && { result_url: foreign(site, clip.result_url) }),
    })
    if (isSet) {
      const images = [0, 1, 2].map((copy) => ({ url: foreign(site, samplePicture(link, copy)) }))
      return {
        data: { title: '周末随手拍', content: '三张照片，一个下午。', author: { name: '小满' }, images },
      }
    }
    return {
      data: {
        title: '三招拍好海边日落',
        video_url: foreign(site, clip.result_url),
        cover_url: foreign(site, clip.cover_url),
      },
    }
  },

  /** Copies a foreign file to our own storage. */
  'Generate.transferToOss': ({ body, site }) => {
    const [, path] = /^https?:\/\/[^/]+(\/uploads\/[^?]+)/.exec(asText(body.url)) ?? []
    if (!path) return refuse(400, '视频已被限制播放，无法保存')
    const url = site + path
    return body.type === 'image' ? { data: { url } } : { url }
  },
}
