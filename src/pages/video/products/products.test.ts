/*
 * Checks the two product studios: the request each builds, its price under different tenant
 * settings, the messages for missing pictures, and how a form is filled from earlier work or a
 * template. Jobs are built straight from form and price list, without a page or a service.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { fillFrom } from '@/studio/studio'
import { normalizeWorkItem } from '@/works/readWork'
import { readTask } from '@/works/records'
import { remakeOf } from '@/works/remake'
import { productNote, videoSales } from './products'

/**
 * With no configured prices the studios use their own: 10 points for the picture and 5 for the
 * note.
 */
const nothing = priceList({})
const url = (name: string) => `https://a.b/${name}.webp`
/**
 * The checks also hold `false` for what is in order and functions that run later; only the texts
 * are messages for the user.
 */
const faults = ({ checks }: { checks: unknown[] }) => checks.filter((check) => typeof check === 'string')

describe('a picture that sells a product', () => {
  const form = { product: ['serum'], model: ['girl'], background: ['lake'], prompt: '' }

  it('is made of three pictures, also without a word', () => {
    expect(videoSales.job(form, nothing).request).toMatchObject({
      method: 'VideoSales.Generate',
      body: {
        product_image: 'serum',
        model_image: 'girl',
        bg_image: 'lake',
        prompt: '',
        aspect_ratio: '9:16',
        video_prompt: '',
        video_seconds: 5,
      },
    })
  })

  // Text that reads as a number counts, so '7.5' costs 7.5. Zero, words and a missing value all
  // give the usual 10, so a slip in the settings never makes the picture free.
  it.each([
    { configured: '7.5', price: 7.5 },
    { configured: 0, price: 10 },
    { configured: 'free', price: 10 },
    { configured: undefined, price: 10 },
  ])('costs $price points when the tenant has written $configured', ({ configured, price }) => {
    const prices = priceList({ video_sales: { base: { default: configured } } })
    expect(videoSales.job(form, prices)).toMatchObject({ price, report: { cost: price } })
  })

  it('is made again with all three pictures', () => {
    const order = { prompt: '海边', product_image: url('1'), model_image: url('2'), bg_image: url('3') }
    // Goes the whole way of a stored record: read as a task, normalized to a work, and turned into
    // what a form can take.
    const work = normalizeWorkItem(readTask({ id: 1, status: 'success', request_params: order }))
    // `fillFrom` writes into the form it gets. The clone keeps the studio's own form, which is
    // shared, empty for the other tests.
    const filled = structuredClone(videoSales.form)
    fillFrom(remakeOf(work).left, filled, videoSales)
    expect(filled).toEqual({ prompt: '海边', product: [url('1')], model: [url('2')], background: [url('3')] })
  })

  it('names the first picture that is missing', () => {
    // Messages keep the order of the checks. The product is present here, so the model comes
    // first.
    expect(faults(videoSales.job({ ...form, model: [], background: [] }, nothing))).toEqual([
      '请上传模特图',
      '请上传背景图',
    ])
  })
})

describe('a note about a product', () => {
  const form = { ...productNote.form, images: ['serum'] }

  it('is written for one platform in one style, also without a description', () => {
    expect(productNote.job(form, nothing).request).toMatchObject({
      method: 'Tenant.productNoteGenerate',
      body: {
        image_url: 'serum',
        description: '',
        platform: 'xiaohongshu',
        style: '促销带货',
        points_cost: 5,
        is_notice: 0,
      },
    })
    // The untouched form has no picture, which gives exactly one message; the empty description
    // gives none.
    expect(faults(productNote.job(productNote.form, nothing))).toEqual(['请先上传商品图片'])
  })

  it.each([
    { configured: '3', price: 3 },
    { configured: 0, price: 5 },
    { configured: -2, price: 5 },
    { configured: 'free', price: 5 },
  ])('costs $price points when the tenant has written $configured', ({ configured, price }) => {
    const prices = priceList({ product_note: { action: { generate: configured } } })
    const job = productNote.job(form, prices)
    // The amount shown and the amount sent as `points_cost` have to agree.
    expect(job).toMatchObject({ price, request: { body: { points_cost: price } } })
  })

  // The id makes the difference: with `id: 7` the picture is left out, while the words are taken
  // either way.
  it.each([
    { from: 'a note that is made again, or the assistant', left: {}, images: 1 },
    { from: 'a template, whose picture is a result', left: { id: 7 }, images: 0 },
  ])('takes words and $images pictures from $from', ({ left, images }) => {
    const filled = structuredClone(productNote.form)
    fillFrom({ prompt: '保湿精华', image_url: 'https://a/serum.webp', ...left }, filled, productNote)
    expect(filled.description).toBe('保湿精华')
    expect(filled.images).toHaveLength(images)
  })
})
