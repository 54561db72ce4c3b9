/*
 * Checks the studio for fashion videos: the price by seconds, the request for catalogue entries
 * and for the user's own things, the faults of an empty form, and what is taken over from
 * elsewhere. The jobs start from full, a form with nothing missing, in which each case replaces
 * what it is about. Prices come from perSecond, at 4 points a second unless a case says otherwise.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { fillFrom } from '@/studio/studio'
import { type Action, fashionVideo, ownAction, ownPicture } from './fashionVideo'

type Form = typeof fashionVideo.form
const model = { id: 101, name: '小夏', image: 'summer', category: '日常' }
const scene = { id: 203, name: '雪山湖边', image: 'lake', category: '户外' }
/**
 * The id and name come after the spread, so they replace those of ownAction and the action counts
 * as one from the catalogue.
 */
const turn: Action = {
  ...ownAction({ prompt: '原地转一圈', video: 'turn', seconds: 8 }),
  id: 301,
  name: '转圈',
}
const full: Form = { ...fashionVideo.form, images: ['dress'], model: [model], scene: [scene], action: [turn] }
const perSecond = (points: unknown) =>
  priceList({ kling: { combo: { 'kling-mix_per_second': points } } }, true)
const jobOf = (chosen: Partial<Form>, prices = perSecond(4)) =>
  fashionVideo.job({ ...full, ...chosen }, prices)

describe('a fashion video', () => {
  // The measured length of the action goes before the chosen one: 8 seconds at 4 points cost 32,
  // though 10 were chosen. Without a measured length the chosen one counts, 5 seconds at first,
  // hence 20, or 16.65 at 3.33 points. The number 0 means that no price is set and gives the usual
  // 4, while the text "0" really makes it free.
  it.each<{ of: string; chosen?: Partial<Form>; points?: unknown; price: number }>([
    { of: 'the action itself, whatever length was chosen', chosen: { duration: 10 }, price: 32 },
    {
      of: 'the chosen length, for a text',
      chosen: { action: [ownAction({ prompt: '转身' })], duration: 10 },
      price: 40,
    },
    {
      of: 'the chosen length, where nobody has measured the action',
      chosen: { action: [{ ...turn, seconds: 0 }] },
      price: 20,
    },
    { of: 'the own clip', chosen: { action: [ownAction({ video: 'clip', seconds: 7 })] }, price: 28 },
    {
      of: 'the chosen length, before there is an action',
      chosen: { action: [] },
      points: 3.33,
      price: 16.65,
    },
    { of: 'the action, at the usual price when it is 0', points: 0, price: 32 },
    { of: 'the action, free when the tenant writes so', points: '0', price: 0 },
  ])('costs the seconds of $of', ({ chosen = {}, points = 4, price }) => {
    const job = jobOf(chosen, perSecond(points))
    // The price on the page and the points in the request must be the same number.
    expect(job).toMatchObject({ price, request: { body: { points_cost: price } } })
  })

  // Something of the user's own has the id 0 and travels as an address or as words; a catalogue
  // entry travels by its id, with the custom addresses empty.
  it.each<{ from: string; chosen: Partial<Form>; body: object }>([
    {
      from: 'the catalogue',
      chosen: { duration: 10 },
      body: {
        model_id: 101,
        scene_id: 203,
        action_id: 301,
        action_prompt: '原地转一圈',
        action_video_url: 'turn',
        custom_model_url: '',
        custom_scene_url: '',
        ref_images: '["dress"]',
        duration: 10,
      },
    },
    {
      from: 'the user',
      chosen: {
        model: [ownPicture('me')],
        scene: [ownPicture('garden')],
        action: [ownAction({ prompt: ' 转身 ' })],
      },
      body: {
        model_id: 0,
        scene_id: 0,
        action_id: 0,
        action_prompt: '转身',
        action_video_url: '',
        custom_model_url: 'me',
        custom_scene_url: 'garden',
      },
    },
    {
      from: 'an action without words, which has a name',
      chosen: { action: [{ ...turn, prompt: '' }] },
      body: { action_prompt: '转圈' },
    },
  ])('is made with what comes from $from', ({ chosen, body }) => {
    // Only the fields that a case names are compared, so the last one can look at action_prompt
    // alone, where the name stands in for missing words.
    expect(jobOf(chosen).request).toMatchObject({ method: 'Template.generate', body })
  })

  it('names what is missing in the order of the page', () => {
    // The untouched form, not full, so that all four choices are missing at once.
    const { checks } = fashionVideo.job(fashionVideo.form, perSecond(4))
    const faults = checks.filter((check) => typeof check === 'string')
    expect(faults).toEqual(['请上传参考图', '请选择模特', '请选择场景', '请选择动作'])
  })

  // The id among the leftovers tells the two apart: with it the picture shows a finished result
  // and must not be used as clothes, while the words become an action either way.
  it.each([
    { from: 'a video that is made again, or the assistant', left: {}, clothes: 1 },
    { from: 'a template, whose picture is a result', left: { id: 7 }, clothes: 0 },
  ])('takes the action and $clothes clothes from $from', ({ left, clothes }) => {
    // A deep copy, since a shallow one would share the lists of images and actions with the
    // studio's own form.
    const form = structuredClone(fashionVideo.form)
    fillFrom({ prompt: '转身微笑', image_url: 'https://a/dress.webp', ...left }, form, fashionVideo)
    expect(form.action).toMatchObject([{ id: 0, prompt: '转身微笑' }])
    expect(form.images).toHaveLength(clothes)
  })
})
