/*
 * Checks what the user sees while editing people and shots, and the advice on a drama's length.
 * `open` mounts one step in the page stack with a fresh reactive drama, and hands back that drama,
 * the screen and a `write` that types into a field. It also records which components redraw, so
 * that tests can count them. The length tests need no screen and call `lengthOf` directly.
 */
import { type ComponentOptions, createApp, h, nextTick, reactive } from 'vue'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import CharacterStep from './character-step.vue'
import type { Clips } from './clips'
import { dramaOf } from './drama'
import { lengthOf } from './length'
import { wordsOf } from './parts'
import type { Pictures } from './pictures'
import StoryboardStep from './storyboard-step.vue'

/**
 * Both steps hold this very object, so a test that sets `add` on it reaches the view.
 */
const idle = { isBusy: () => false, add: () => {} }
/**
 * The rate is what the price on a shot's button is checked against: 10 seconds at 6 make "-60点".
 */
const steps = {
  people: { view: CharacterStep, props: { pictures: idle as unknown as Pictures, price: 10 } },
  shots: { view: StoryboardStep, props: { clips: idle as unknown as Clips, rate: 6 } },
}

async function open(name: keyof typeof steps, count = 60) {
  // Later tests rely on these values: "海" is the text that comes back, and 4 the duration that
  // stays.
  const shots = Array.from({ length: count }, () => ({ description: '海', duration: 4 }))
  const drama = reactive(dramaOf({ data: { shots, characters: [{ name: '小满', prompt: '红发' }, '阿铁'] } }))
  const redrawn: unknown[] = []
  const screen = document.body.appendChild(document.createElement('div'))
  const { view, props } = steps[name]
  const page = { render: () => h(view as ComponentOptions, { ...props, drama }) }
  pageStack.start({ drama: { page: async () => ({ default: page }) } })
  void pageStack.relaunch('/drama')
  const app = createApp(PageStack)
  // Must be set before mounting. `updated` runs when a component redraws, not when it first
  // appears, so only redraws are recorded.
  app.mixin({
    updated(this: { $options: ComponentOptions }) {
      redrawn.push(this.$options.__name)
    },
  })
  app.mount(screen)
  onTestFinished(() => app.unmount())
  // The page loads asynchronously and `relaunch` isn't awaited, so a text field is the sign that
  // the step is there.
  await vi.waitFor(() => expect(screen.querySelector('textarea')).toBeTruthy())
  // Forgets redraws from loading. The array is emptied, not replaced, because the hook goes on
  // pushing into it.
  redrawn.length = 0

  // Writes into the first match only. The event doesn't bubble, so the field itself has to listen.
  // The result is what the field holds after the redraw, which may differ from what was typed.
  async function write(selector: string, text: string, event = 'input') {
    const field = screen.querySelector<HTMLInputElement>(selector)!
    field.value = text
    field.dispatchEvent(new Event(event))
    await nextTick()
    return field.value
  }
  return { drama, screen, redrawn, write }
}

it.each([
  { step: 'people', card: 'person-card' },
  { step: 'shots', card: 'drama-shot' },
] as const)('a typed letter redraws one card of the $step, and an emptied field stays', async (row) => {
  const { screen, redrawn, write } = await open(row.step)
  const fields = screen.querySelectorAll('textarea').length
  await write('textarea', '海边')
  expect(new Set(redrawn)).toEqual(new Set([row.card, 'grow-text']))
  // The set above tells which components were redrawn, this that each was redrawn once, though 60
  // shots are on the page.
  expect(redrawn).toHaveLength(2)
  await write('textarea', '')
  expect(screen.querySelectorAll('textarea')).toHaveLength(fields)
})

it('an added shot is described at once, also where the list goes on with a new piece', async () => {
  const { drama, screen } = await open('shots', 4)
  // Pushes through the reactive drama, so that the list redraws. The index is the length before
  // the push: 4 for the fifth shot.
  idle.add = () =>
    drama.shots.push(...dramaOf({ data: { shots: [{ _originalIdx: drama.shots.length }] } }).shots)
  const buttons = [...screen.querySelectorAll('button')]
  for (const number of [5, 6, 7]) {
    buttons.find(({ textContent }) => textContent!.includes('添加镜头'))!.click()
    await nextTick()
    // One tick after the click the focus must already be in the new shot's field; otherwise the
    // text would land elsewhere and the last check fail.
    const field = document.activeElement as HTMLTextAreaElement
    field.value = `第 ${number} 镜`
    field.dispatchEvent(new Event('input'))
  }
  expect(drama.shots.map(wordsOf)).toEqual(['海', '海', '海', '海', '第 5 镜', '第 6 镜', '第 7 镜'])
})

it('an emptied description comes back when the user goes on: its clip would be made with it', async () => {
  const { write } = await open('shots')
  await write('textarea', '')
  // `input` leaves the field empty; only `change`, which browsers send when an edit is finished,
  // restores the text.
  expect(await write('textarea', '', 'change')).toBe('海')
})

describe('the seconds of a shot', () => {
  // Values are held between 3 and 10. An empty field gives 5, not the 4 that the shot had before.
  it.each([
    { typed: '12', seconds: 10 },
    { typed: '1', seconds: 3 },
    { typed: '', seconds: 5 },
    { typed: '7', seconds: 7 },
  ])('"$typed" becomes $seconds', async ({ typed, seconds }) => {
    const { drama, screen, write } = await open('shots')
    expect(await write('input', typed, 'change')).toBe(String(seconds))
    expect(drama.shots[0]!.duration).toBe(seconds)
    expect(screen.querySelector('.drama-shot .ui-btn')!.textContent).toContain(`-${seconds * 6}点`)
  })

  it('are not put right while they are being typed', async () => {
    const { drama, write } = await open('shots')
    // 1 is below the least, so it stays in the field but doesn't reach the shot, whereas 10 is
    // taken at once, without a `change`.
    expect(await write('input', '1')).toBe('1')
    expect(drama.shots[0]!.duration).toBe(4)
    await write('input', '10')
    expect(drama.shots[0]!.duration).toBe(10)
  })
})

describe('three episodes', () => {
  // The bounds lie at 0.6 and 1.2 of the plan and are still fine themselves: for 30 seconds, 18
  // and 36 bring no advice, 17 and 37 do.
  it.each([
    { planned: 30, each: 17, advice: /^偏短/ },
    { planned: 30, each: 18, advice: /^$/ },
    { planned: 30, each: 36, advice: /^$/ },
    { planned: 30, each: 37, advice: /^偏长/ },
    { planned: 60, each: 35, advice: /^偏短/ },
    { planned: 60, each: 72, advice: /^$/ },
  ])('of $each seconds in place of $planned', ({ planned, each, advice }) => {
    // A single shot carries the whole length: 17 × 3 = 51 seconds, which are shared among three
    // episodes again.
    const data = { total_episodes: 3, duration_per_episode: planned, shots: [{ duration: each * 3 }] }
    const length = lengthOf(dramaOf({ data }))
    expect(length.text).toBe(`3集 × 约${each}s/集 = 总${each * 3}s`)
    expect(length.advice).toMatch(advice)
  })
})
