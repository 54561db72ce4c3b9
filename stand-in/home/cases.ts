/*
 * Serves a gallery of finished, pending and failed example films, sorted into categories. The
 * examples are completed once at load with ids, a status and a clip, and the methods then only
 * filter, page or look up that fixed list.
 */
import { sample, sampleClip } from '../samples'
import { asNumber, pageOf, refuse, type PublicMethods } from '../service'
import { pictureTemplates } from './templates'

/** The last one is empty. */
const categories = ['热门短片', '创意广告', '短剧故事', '节日祝福'].map((name, index) => ({
  id: index + 1,
  name,
}))

interface Case {
  category_id: number
  prompt: string
  image_url?: string
  /** 0: still being made; 2: failed. */
  status?: number
  product_name?: string
}

/**
 * The order matters, because ids follow from it: the picture templates come first, so adding one
 * there shifts the id of each case below.
 */
const examples: Case[] = [
  ...pictureTemplates.map(({ prompt, cover }) => ({ category_id: 1, prompt, image_url: cover })),
  {
    category_id: 2,
    prompt: '护肤精华瓶立在晨光里，水珠沿瓶身滑落，镜头缓缓环绕',
    image_url: sample('serum.webp'),
    product_name: '晨光精华',
  },
  {
    category_id: 2,
    prompt: '红色咖啡杯冒着热气，镜头从窗外推进',
    image_url: sample('coffee.webp'),
    status: 0,
  },
  { category_id: 2, prompt: '耳机悬在圆台上缓缓旋转', image_url: sample('headphones.webp'), status: 2 },
  {
    category_id: 3,
    prompt: '老渔夫推开木门，帆船迎着落日出海，他回头望了一眼岸边的灯火。',
    product_name: '小船出海',
  },
  { category_id: 3, prompt: '小猫在湖边醒来，发现自己变小了', image_url: sample('cat-2.webp') },
]

const cases = examples.map((example, index) => {
  // An example without a status counts as finished, and only status 1 gets a clip. The coffee cup
  // (0) and the headphones (2) keep an empty result_url.
  const { status = 1, category_id, prompt } = example
  const result_url = status === 1 ? sampleClip(prompt).result_url : ''
  return {
    ...example,
    id: index + 1,
    type: category_id,
    status,
    result_url,
    aspectRatio: '16:9',
    duration: 15,
  }
})

/**
 * The list method hands out the bare array of the page, without whatever else pageOf returns.
 */
export const caseMethods: PublicMethods = {
  'Case/getCaseCategory': () => categories,
  'Case/getCaseList': ({ body }) =>
    pageOf(
      cases.filter(({ category_id }) => category_id === asNumber(body.category_id)),
      body,
    ).list,
  'Case/getDetail': ({ body }) =>
    cases.find(({ id }) => id === asNumber(body.id)) ?? refuse(404, '案例不存在或已下架'),
}
