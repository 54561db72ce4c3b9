/*
 * Plays one editing session on a mounted story card: an actor is picked, text is typed behind and
 * before the name, then a letter of the name is deleted. The parent keeps story and actors in a
 * reactive form and hands them back as props, so each step builds on what the card has emitted
 * before.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp, h, nextTick, reactive } from 'vue'
import { serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { type Actor, namedIn } from './named'
import StoryCard from './story-card.vue'

const page = document.body.appendChild(document.createElement('div'))
const form = reactive({ story: '', actors: [] as Actor[] })
let app: App

beforeEach(() => {
  useUserStore().setToken('token')
  serve(
    success([
      { id: 3, name: '小满', cover: '/a.webp', status: 1 },
      { id: 4, name: '阿哲', status: 2 },
    ]),
  )
  // The form outlives the app, so it is emptied in place; a new object would not be the one that
  // the render function reads.
  Object.assign(form, { story: '', actors: [] })
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () =>
        h(StoryCard, {
          title: '故事',
          offersActors: true,
          modelValue: form.story,
          'onUpdate:modelValue': (story: string) => (form.story = story),
          actors: form.actors,
          'onUpdate:actors': (actors: Actor[]) => (form.actors = actors),
        })
    },
  })
  app.mount(page)
})
afterEach(() => app.unmount())

const field = () => page.querySelector('textarea')!
const choices = () => [...page.querySelectorAll<HTMLButtonElement>('.actor-picker button')]
const named = () => namedIn(form.story, form.actors).map(({ id }) => id)

/** Types before the cursor, or deletes so many letters there. */
async function type(text: string | number) {
  const at = field().selectionEnd
  const start = typeof text === 'number' ? at - text : at
  // setRangeText moves the cursor behind the new text but fires no input event, so that one is
  // sent by hand.
  field().setRangeText(typeof text === 'number' ? '' : text, start, at, 'end')
  field().dispatchEvent(new Event('input'))
  await nextTick()
}

it('an actor who was picked stays named whatever is typed around them, until a deletion cuts into the name', async () => {
  await type('湖边，@')
  await vi.waitFor(() => expect(choices().map(({ textContent }) => textContent)).toEqual(['小满']))
  choices()[0]!.click()
  await nextTick()
  await type('醒来')
  expect([form.story, named()]).toEqual(['湖边，@小满醒来', ['3']])

  field().setSelectionRange(0, 0)
  await type('清晨的')
  expect([form.story, named()]).toEqual(['清晨的湖边，@小满醒来', ['3']])

  // The three letters typed in front have moved the name to 6 up to 9, so the cursor now stands
  // right behind it and the deletion hits 满.
  field().setSelectionRange(9, 9)
  await type(1)
  expect([form.story, named()]).toEqual(['清晨的湖边，醒来', []])
  // A textarea that gets a new value puts its cursor at the end, here 8. It has to be back at 6,
  // where the name began, or the next letter lands in the wrong place.
  expect([field().value, field().selectionEnd]).toEqual(['清晨的湖边，醒来', 6])
  await type('她')
  expect(form.story).toBe('清晨的湖边，她醒来')
})
