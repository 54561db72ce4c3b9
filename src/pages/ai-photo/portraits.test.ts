/*
 * Checks which order a tap yields and how the face model behaves when answers come late or fail.
 * The order tests merge a few fields into the studio's default form and hand it to the job with a
 * small price list, so no component is needed. The model tests mount the composable inside a page,
 * serve prepared replies and read the state it returns.
 */
import { getActivePinia } from 'pinia'
import { createApp, defineComponent, h } from 'vue'
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { refuse, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { portraits } from './portraits'
import { usePortraits } from './usePortraits'

const photos = Array.from({ length: 12 }, (_, index) => `https://a.b/${index}.png`)
const template = { id: 4, title: '', image_url: '/4.png', cover: '', category_id: 0, category_name: '' }
/**
 * A training cost of 0 counts as no price, so the job's fallback of 15 is expected below. The
 * portrait cost is the text '3' and must come out as the number 3.
 */
const tenant = priceList({ ai_photo_train: { points_cost: 0 }, ai_photo_gen: { points_cost: '3' } })
const orderOf = (form: Partial<typeof portraits.form>) =>
  portraits.job({ ...portraits.form, ...form }, tenant)

describe('a tap orders', () => {
  it('a face model from the photos, at the usual price where the tenant has none', () => {
    const body = { photos: JSON.stringify(photos) }
    const request = { method: 'AiPhoto.TrainModel', body }
    // A check that yields false has nothing against the order; a text is the reason to refuse it.
    expect(orderOf({ sheet: 'train', photos })).toMatchObject({ price: 15, checks: [false], request })
  })

  it('a portrait, though photos are still chosen', () => {
    const request = { method: 'AiPhoto.Generate', body: { template_id: 4, model_id: '7' } }
    const order = orderOf({ sheet: 'portrait', photos, template, modelId: '7' })
    expect(order).toMatchObject({ price: 3, request })
  })

  // Slicing 3 off the 12 photos leaves 9, one below the minimum. The second case has enough photos
  // but keeps the default sheet '', so the sheet alone blocks it.
  it.each([
    { when: 'there are 9 photos', form: { sheet: 'train' as const, photos: photos.slice(3) } },
    { when: 'the sheet is closed', form: { photos } },
  ])('nothing when $when', ({ form }) => {
    expect(orderOf(form).checks).toEqual(['请先上传至少 10 张照片'])
  })
})

/** What the page in view knows. */
function visit() {
  let state!: ReturnType<typeof usePortraits>
  const reader = defineComponent(() => {
    state = usePortraits()
    return () => null
  })
  // The reader is a child because in Vue what a component provides reaches its descendants, not
  // itself.
  const page = defineComponent(() => {
    providePage(pageStack.top!)
    return () => h(reader)
  })
  createApp(page).use(getActivePinia()!).mount(document.createElement('div'))
  return state
}

describe('the face model', () => {
  it('that was just ordered is not taken away by an answer from before', async () => {
    useUserStore().setToken('me')
    let answer = (_reply: ShellReply) => {}
    // The promise hands out its resolver, so the test decides when the reply arrives.
    serve(new Promise<ShellReply>((resolve) => (answer = resolve)))
    const { model, loadModel, setModel } = visit()
    const loading = loadModel()
    // Must come between the start of the load and its answer: that overlap is what is tested.
    setModel({ model_id: '7', status: 'training' })
    answer(success({ model: null }))
    await loading
    expect(model.value).toEqual({ model_id: '7', status: 'training' })
  })

  it('is unknown, and not missing, when the service does not tell it', async () => {
    useUserStore().setToken('me')
    const { model, loadModel } = visit()
    serve(refuse(500, '服务器错误'))
    await loadModel()
    // The refused read leaves the model undefined; the next one, answered with null, proves that
    // "none" is told apart from "unknown".
    expect(model.value).toBeUndefined()
    serve(success({ model: null }))
    await loadModel()
    expect(model.value).toBeNull()
  })
})
