/*
 * Mounts the real row on a page in the document and taps its radio buttons, to check that what the
 * browser shows as chosen and what the parent holds stay the same. The parent is a render function
 * around `chosen`, which takes over each update the row emits. `mayChoose` stands for the page's
 * say in the matter and may answer at once, later, or with a failure. Each test starts from a
 * freshly mounted row with "1 张" chosen.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { toast } from '@/service/http/testing'
import type { Choice } from './choices'
import OptionRow from './option-row.vue'

/**
 * The value 0 is a real choice, so a check for truthiness in the row would break "自动". Values also
 * differ from positions: 4 stands at index 3.
 */
const choices: Choice<number>[] = [
  { value: 0, label: '自动' },
  { value: 1, label: '1 张' },
  { value: 2, label: '2 张' },
  { value: 4, label: '4 张', unavailable: '会员可用' },
]
const chosen = ref(1)
const mayChoose = vi.fn<(value: number) => boolean | Promise<boolean>>()
const page = document.body.appendChild(document.createElement('div'))

beforeEach(() => {
  chosen.value = 1
  // Also replaces the implementation that a row of the table below has set, which would otherwise
  // reach into the next test.
  mayChoose.mockReturnValue(true)
  page.replaceChildren()
  const update = (value: number) => (chosen.value = value)
  const props = { title: '数量', choices, mayChoose, 'onUpdate:modelValue': update }
  // Reads `chosen.value` inside the render function, so an accepted choice comes back to the row
  // as its new `modelValue`.
  createApp(() => h(OptionRow<number>, { ...props, modelValue: chosen.value })).mount(page)
})

const radios = () => [...page.querySelectorAll('input')]
/**
 * Relies on the radio buttons standing in the order of `choices`. `click` makes the browser check
 * the button by itself, before the row has decided anything.
 */
const tap = (label: string) => radios()[choices.findIndex((choice) => choice.label === label)]!.click()
/** What the phone itself shows as chosen. */
const shown = () => radios().flatMap(({ checked }, index) => (checked ? [choices[index]!.label] : []))
/**
 * A timer runs after the waiting promise callbacks, so the answer of `mayChoose` and Vue's update
 * are both done by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

// In every row but the first, the browser has already moved the mark to the tapped button, and the
// row must put it back to "1 张". In the last one `mayChoose` would agree, so only `unavailable`
// can hold the choice back.
it.each([
  { when: 'the page agrees', label: '自动', answer: () => true, left: '自动' },
  { when: 'the page refuses at once', label: '2 张', answer: () => false, left: '1 张' },
  { when: 'the user says no', label: '2 张', answer: () => Promise.resolve(false), left: '1 张' },
  { when: 'the question fails', label: '2 张', answer: () => Promise.reject(new Error()), left: '1 张' },
  { when: 'it is not available', label: '4 张', answer: () => true, left: '1 张' },
])('a tap on $label shows $left when $when', async ({ label, answer, left }) => {
  mayChoose.mockImplementation(answer)
  tap(label)
  await settled()
  expect(shown()).toEqual([left])
  // The mark alone is not enough: the value held by the parent must match it, or a form would send
  // something other than what it shows.
  expect(choices.find(({ value }) => value === chosen.value)!.label).toBe(left)
})

it('tells why a choice is not available, each time', async () => {
  // A radio button that is still checked fires no change when tapped again. The second toast
  // therefore also shows that the mark was taken back after the first tap.
  for (const times of [1, 2]) {
    tap('4 张')
    await settled()
    expect(toast).toHaveBeenCalledTimes(times)
  }
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '会员可用' }))
})

it('the last tap wins, however late the first is answered', async () => {
  let answerFirst!: (isAllowed: boolean) => void
  // Only the first question stays open. The second tap gets the plain `true` set before each test.
  mayChoose.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
  tap('2 张')
  await nextTick()
  // While the question is open, the tapped choice is already shown as chosen.
  expect(shown()).toEqual(['2 张'])
  tap('自动')
  await settled()
  // The late yes belongs to "2 张", which a newer tap has replaced. Taking it would move both the
  // mark and the value from 0 to 2.
  answerFirst(true)
  await settled()
  expect(shown()).toEqual(['自动'])
  expect(chosen.value).toBe(0)
})
