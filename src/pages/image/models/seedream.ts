/*
 * Builds the job that draws pictures with one of several versions of a model. The versions table
 * holds the label, the fallback price and the picture limit, and its keys go out as the model
 * name. A version picked in the form or taken from another page therefore settles both the cost
 * and how many pictures are sent.
 */
import type { PriceList } from '@/points/points'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'
import { takeGiven } from './textToImage'

/**
 * The keys are also looked up in the tenant's price table, so renaming one changes the request and
 * the price together.
 */
export const versions = {
  seedream: { label: '4.0', price: 10, maxImages: 14 },
  'seedream-5.0-pro': { label: '5.0 Pro', price: 15, maxImages: 10 },
  'seedream-5.0-lite': { label: '5.0 Lite', price: 12, maxImages: 14 },
}
export type Version = keyof typeof versions
/**
 * Own keys alone count, so an inherited name such as toString is no version.
 */
const isVersion = (code: unknown): code is Version => Object.hasOwn(versions, asText(code))

/** A version without a price of its own costs what the tenant's first entry says that its name begins with. */
function priceOf(version: Version, prices: PriceList) {
  const path = ['seedream_image', 'model']
  const table = prices.table(path, {})
  // The order of the table decides, not the longest match. With { seedream: 0, 'seedream-5.0': 9 }
  // the pro version skips the 0 and costs 9.
  const family = Object.keys(table).find((name) => version.startsWith(name) && table[name]! > 0)
  // An own entry wins by being there, even at 0. With no entry at all the version's own name
  // stays, finds nothing, and the built-in price applies.
  const entry = version in table ? version : (family ?? version)
  return prices.price([...path, entry], versions[version].price)
}

export const seedream = defineStudio({
  form: {
    prompt: '',
    images: [] as string[],
    aspect_ratio: 'auto',
    version: 'seedream-5.0-pro' as Version,
    count: 1,
  },
  projects: ['seedream_image'],
  takes: {
    // Prompt and pictures are taken over in any case. An unknown model leaves the version as it
    // was, since the job could not find its price or limit.
    given(form, given) {
      takeGiven(form, given)
      if (isVersion(given.model)) form.version = given.model
    },
  },

  job({ prompt, images, aspect_ratio, version, count }, prices) {
    return {
      price: priceOf(version, prices),
      copies: count,
      checks: [!prompt.trim() && '请输入图片描述', passesModeration({ prompt }), hasPoints],
      request: {
        method: 'Video.Create',
        body: {
          model: version,
          prompt,
          images: images.slice(0, versions[version].maxImages),
          aspect_ratio,
          size: aspect_ratio,
          type: 'image',
          project: 'seedream_image',
        },
        grouped: true,
      },
      success: {
        text: '您的图片任务已提交，预计需要几分钟完成。是否前往作品页查看进度？',
        partly: () => '',
      },
      works: { nav: 'image' },
      report: { module_code: 'image_seedream', module_title: '即梦生图', module_icon: '🎨' },
    }
  },
})
