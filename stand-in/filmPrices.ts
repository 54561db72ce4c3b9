/*
 * Computes what one film or picture costs from tables keyed by model, size, length and sound.
 * filmPriceOf picks a table by the model's prefix or by the project, then builds a key from the
 * options. Figures under quality count per second, except those of kling_official_image, which
 * count per picture; duration and combo hold totals.
 */
import { asNumber, asText } from './service'

/** Of films whose price follows from several options. */
export const filmPrices = {
  kling: {
    quality: {
      'kling-v2-6_720p': 6,
      'kling-v2-6_1080p': 9,
      'kling-v2-5-turbo': 4,
      'kling-v3_720p': 8,
      'kling-v3_1080p': 12,
    },
    combo: { 'kling-v2-1-master_5s': 50, 'kling-v2-1-master_10s': 95 },
  },
  kling_official: {
    quality: {
      'kling-3.0-turbo_720p': 5,
      'kling-3.0-turbo_1080p': 7.5,
      'kling-3.0_720p': 8,
      'kling-3.0_1080p': 10,
      'kling-3.0_1080p_audio': 14,
      'kling-3.0_4k': 26,
      'kling-3.0_4k_audio': 30,
      'kling-3.0-omni_720p': 9,
      'kling-3.0-omni_1080p': 12,
      'kling-3.0-omni_1080p_audio': 16,
      'kling-3.0-omni_4k': 28,
      'kling-2.6_720p': 6,
      'kling-2.6_1080p': 8,
      'kling-2.6_1080p_audio': 12,
      'kling-2.5-turbo': 4,
    },
  },
  kling_official_image: {
    quality: { 'kling-image-2.1': 4, 'kling-image-3.0_1k': 8, 'kling-image-3.0_2k': 12 },
  },
  jimeng: {
    quality: {
      'seedance-2.0_480p': 4,
      'seedance-2.0_720p': 8,
      'seedance-2.0_1080p': 16,
      'seedance-2.0-fast_480p': 3,
      'seedance-2.0-fast_720p': 6,
      'seedance-2.0-fast_1080p': 12,
      'seedance-2.5_480p': 6,
      'seedance-2.5_720p': 12,
      'seedance-2.5_1080p': 24,
    },
  },
  happyhorse: { duration: { 5: 60, 10: 110, 15: 160 } },
} satisfies Record<string, Record<string, Record<string, number>>>

/** What one copy costs with these options; nothing for makers that price otherwise. */
export function filmPriceOf(body: Record<string, unknown>): number | undefined {
  const [project, model, size] = [body.project, body.model, body.size].map(asText) as [string, string, string]
  const seconds = asNumber(body.seconds, 5)
  // Tested before the project, since happyhorse is not among the projects let through below. A
  // length outside the table costs 12 a second: 8 seconds make 96, or 144 in 1080p.
  if (model.startsWith('happyhorse-')) {
    const price = filmPrices.happyhorse.duration[seconds as 5] ?? seconds * 12
    return size === '1080p' ? price * 1.5 : price
  }
  if (project === 'jimeng') {
    const { quality }: { quality: Record<string, number> } = filmPrices.jimeng
    return quality[`${asText(body.model_code)}_${size}`]! * seconds
  }
  if (!['kling', 'kling_official', 'kling_official_image'].includes(project)) return undefined

  const { quality }: { quality: Record<string, number> } = filmPrices[project as 'kling']
  const withSound = body.audio ? quality[`${model}_${size}_audio`] : undefined
  // Goes from the precise key to the general one: kling-3.0_1080p with audio costs 14,
  // kling-3.0_720p with audio has no entry for sound and stays at 8, and kling-v2-5-turbo is found
  // by its bare name.
  const price = withSound ?? quality[`${model}_${size}`] ?? quality[model]
  if (project === 'kling_official_image') return price
  // kling-v2-1-master has no price per second, so its total comes from combo: 50 for 5 seconds, 95
  // for 10.
  return price === undefined
    ? filmPrices.kling.combo[`${model}_${seconds}s` as 'kling-v2-1-master_5s']
    : price * seconds
}
