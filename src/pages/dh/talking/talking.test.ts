/*
 * Checks what a studio built by talkingStudio works out from a filled-in form: the request body,
 * the price and the first thing that stops a submit. The forms come from formOf, which is complete
 * by default, so a case names just what differs from a finished order. The two studios share one
 * price list, and the orders are inspected as data without being sent. Only the cases on an
 * unprepared platform avatar have a request that is a function, and these let the fake service
 * answer.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { serve, success } from '@/service/http/testing'
import type { Speech } from '@/studio/speech/speech'
import type { AvatarTab, DigitalHumanAvatar } from './avatars'
import { kinds } from './kinds'
import { hintOf, switchTab, type TalkingForm, talkingStudio } from './talking'

/**
 * Rates come as text and as numbers, and the last one is '0', which does not count as a price: the
 * professional photo below is charged 8 a second instead.
 */
const prices = priceList({
  digital_human: { videoretalk: { per_second: '2.2' } },
  liveportrait: { duration: { per_second: 6 } },
  digital_human_pro: { vpro: { per_second: 3.5 }, xpro: { per_second: '0' } },
})
const studios = { clone: talkingStudio(kinds.clone), pro: talkingStudio(kinds.pro) }

/**
 * An avatar that is ready to speak, so a test has to switch on the flag it is about.
 */
const face = (given: Partial<DigitalHumanAvatar> = {}): DigitalHumanAvatar => ({
  id: 7,
  avatar_name: '小满',
  video_url: '/me.mp4',
  image_url: '',
  avatar_url: '',
  isPhoto: false,
  isPlatform: false,
  isUnprepared: false,
  isAwaited: false,
  ...given,
})
const photo = face({ isPhoto: true, image_url: '/me.jpg', video_url: '' })
const speech = (seconds: number): Speech => ({
  url: '/speech.mp3',
  seconds,
  voice: 'v1',
  script: '你好(停顿)',
  speed: 100,
  volume: 50,
})

/**
 * The given fields are spread last, so a null avatar or speech in a case beats the defaults above
 * it. The tab has to be looked at beforehand, because a photo tab needs an avatar with an image.
 * Each call makes a new object, which lets switchTab change it without touching the studio's own
 * form.
 */
const formOf = (given: Partial<TalkingForm>): TalkingForm => ({
  ...studios.clone.form,
  script: '你好(停顿)',
  voice: { voice_id: 'v1', voice_name: '小雅（温柔）' },
  avatar: given.tab === 'liveportrait' ? photo : face(),
  speech: speech(25),
  ...given,
})

// The prices can be traced by hand: 25 s at 2.2 are 55; the photo pays 90, which is 15 s at 6
// although its speech lasts 20; 7 s at 3.5 are 24.5 and become 25; 40 s at the fallback of 8 are
// 320.
describe('the video is ordered with the face, the sound and the price that the page shows', () => {
  it.each([
    {
      of: 'a talking video',
      page: 'clone' as const,
      given: {},
      price: 55,
      method: 'DigitalHuman.submitVideoRetalk',
      body: {
        video_url: '/me.mp4',
        audio_url: '/speech.mp3',
        audio_duration: 25,
        video_extension: true,
        script_text: '你好(停顿)',
      },
    },
    {
      of: 'a photo whose sound is too long',
      page: 'clone' as const,
      given: { tab: 'liveportrait' as const, speech: speech(20) },
      price: 90,
      method: 'DigitalHuman.submitLivePortrait',
      body: { image_url: '/me.jpg', audio_url: '/speech.mp3', audio_duration: 20, text: '你好(停顿)' },
    },
    {
      of: 'a professional video without subtitles, whatever their colour',
      page: 'pro' as const,
      given: { color: '#FFFF00', speech: speech(7) },
      price: 25,
      method: 'DigitalHuman.submitProVproMerge',
      body: {
        video_url: '/me.mp4',
        audio_url: '/speech.mp3',
        audio_duration: 7,
        video_extension: true,
        script_text: '你好(停顿)',
        subtitle_enabled: 0,
        subtitle_color: '',
        avatar_id: 7,
      },
    },
    {
      of: 'a professional photo with subtitles, at the price for one that is unreadable',
      page: 'pro' as const,
      given: { tab: 'liveportrait' as const, enabled: true, color: '#FFFF00', speech: speech(40) },
      price: 320,
      method: 'DigitalHuman.submitProXproImageHuman',
      body: {
        image_url: '/me.jpg',
        audio_url: '/speech.mp3',
        audio_duration: 40,
        text: '你好(停顿)',
        prompt: '你好(停顿)',
        subtitle_enabled: 1,
        subtitle_color: '#FFFF00',
      },
    },
  ])('$of costs $price', ({ page, given, price, method, body }) => {
    const job = studios[page].job(formOf(given), prices)
    // The match on the method is partial, but the body is compared as a whole on the next line, so
    // a field too many fails just like a missing one.
    expect(job).toMatchObject({ price, request: { method } })
    expect(job.request).toHaveProperty('body', body)
  })

  it('nobody knows the price before there is a speech, or where the tenant has set none', () => {
    // Without a speech there are no seconds to multiply; with an empty price list there is no
    // rate. Both must give undefined rather than 0, which would read as free of charge.
    expect(studios.clone.job(formOf({ speech: null }), prices).price).toBeUndefined()
    expect(studios.clone.job(formOf({}), priceList({})).price).toBeUndefined()
  })
})

describe('a platform avatar that is not ready', () => {
  // All three flags of the condition in job are met here: the professional kind names a prepare
  // method, the avatar is unprepared, and the form stands on a video tab.
  const avatar = face({ isPlatform: true, isUnprepared: true })
  const place = () => {
    const { request } = studios.pro.job(formOf({ avatar }), prices)
    // The request may be a plain object or a function, hence the cast. Calling it runs the
    // preparation first and then yields the object that is to be sent.
    return (request as (signal: AbortSignal) => Promise<unknown>)(new AbortController().signal)
  }
  it('is ordered once the service has it ready', async () => {
    // An answer that carries no ret counts as ready.
    serve(success({ model_id: 1 }))
    expect(await place()).toMatchObject({ method: 'DigitalHuman.submitProVproMerge' })
  })
  // 202 means that the service is still busy, and the text comes from prepared. With any other
  // refusal the service's own message wins, and the fallback handed to prepareAvatar fills in when
  // that is empty.
  it.each([
    { ret: 202, msg: '', says: '形象正在同步中，请稍候再试' },
    { ret: 500, msg: '形象已下架', says: '形象已下架' },
    { ret: 500, msg: '', says: '形象同步失败，请稍后重试' },
  ])('stops the order when the service answers $ret "$msg"', async ({ ret, msg, says }) => {
    serve(success({ ret, msg }))
    await expect(place()).rejects.toThrow(says)
  })
})

// The second row shows that a voice does not survive alone: without a finished speech it goes even
// between the two video tabs. In the last row the tab does not change, so nothing is cleared, the
// avatar included.
it.each<{ from: AvatarTab; to: AvatarTab; given?: Partial<TalkingForm>; speaks: boolean; voice: boolean }>([
  { from: 'public', to: 'my', speaks: true, voice: true },
  { from: 'public', to: 'my', given: { speech: null }, speaks: false, voice: false },
  { from: 'my', to: 'liveportrait', speaks: false, voice: false },
  { from: 'liveportrait', to: 'public', speaks: false, voice: false },
  { from: 'liveportrait', to: 'liveportrait', speaks: true, voice: true },
])('from $from to $to the finished speech stays: $speaks', ({ from, to, given, speaks, voice }) => {
  const form = formOf({ tab: from, ...given })
  switchTab(form, to)
  expect([form.speech !== null, form.voice !== null]).toEqual([speaks, voice])
  expect(form.avatar === null).toBe(from !== to)
  // The words outlive every switch, even where the speech made from them is dropped.
  expect(form.script).not.toBe('')
})

const photos = { tab: 'liveportrait' as const }
// The hint and the fault are worked out separately and may differ. A changed speed or script gives
// a hint that the speech is outdated, yet no fault, so the old speech can still be submitted.
it.each([
  { given: {}, hint: '', fault: undefined },
  { given: { avatar: null }, hint: '还没有选择形象', fault: '请先选择数字人形象' },
  { given: { voice: null, speech: null }, hint: '还没有选择声音', fault: '请先选择声音' },
  { given: { script: ' ', speech: null }, hint: '', fault: '请先输入口播文案内容' },
  { given: { speech: null }, hint: '已选「小雅」，音频还没生成', fault: '请先试听音频效果' },
  { given: { speed: 160 }, hint: '语速或音量已修改，点「试听」重新生成', fault: undefined },
  { given: photos, hint: '', fault: undefined },
  { given: { ...photos, script: '' }, hint: '文案已修改，点「试听」重新生成', fault: undefined },
  {
    given: { ...photos, speech: null },
    hint: '已选「小雅」，驱动音频还没生成',
    fault: '请点「试听」生成驱动音频',
  },
  {
    given: { ...photos, speech: null, script: '' },
    hint: '已选「小雅」，但还没有驱动音频',
    fault: '请先输入文案，再点「试听」',
  },
])('says "$hint" and stops the submit with "$fault"', ({ given, hint, fault }) => {
  const form = formOf(given)
  // A hint in the table is just the beginning of the real one. For an empty hint the length 0
  // turns into undefined, so the whole text is compared and must really be empty; slicing to 0
  // would let anything pass.
  expect(hintOf(form).slice(0, hint.length || undefined)).toBe(hint)
  // Of the checks, a missing input is the one given as text; when nothing is missing, fault
  // returns false and the search ends with undefined.
  expect(studios.clone.job(form, prices).checks.find((check) => typeof check === 'string')).toBe(fault)
})
