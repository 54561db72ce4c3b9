/*
 * Mounts the whole film page with sixty shots and looks at which components Vue updates after one
 * keystroke. The answers of the service are mocked, and a mixin on the app notes the name of each
 * component that updates. The notes are emptied once all sixty cards stand, so what is left comes
 * from the typing.
 */
import { createPinia, setActivePinia } from 'pinia'
import { createApp, nextTick, type ComponentOptions } from 'vue'
import { expect, it, vi } from 'vitest'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import AllroundWorkspace from '../allroundWorkspace.vue'

vi.mock('@/service/askService', () => ({
  askService: async () => ({}),
  askRecord: async () => ({
    status: 'success',
    film_status: 'draft',
    shots: Array.from({ length: 60 }, (_, index) => ({ shot_no: index + 1, seconds: 5, prompt: '海' })),
  }),
}))

it('among sixty shots a typed letter redraws one card', async () => {
  const pinia = createPinia()
  setActivePinia(pinia)
  useUserStore().setToken('token')
  pageStack.start({ film: { page: async () => ({ default: AllroundWorkspace }) } })
  void pageStack.relaunch('/film?task_id=t1')
  const redrawn: unknown[] = []
  const screen = document.createElement('div')
  const app = createApp(PageStack).use(pinia)
  app.mixin({
    updated(this: { $options: ComponentOptions }) {
      redrawn.push(this.$options.__name)
    },
  })
  app.mount(screen)
  await vi.waitFor(() => expect(screen.querySelectorAll('.shot')).toHaveLength(60))
  redrawn.length = 0
  const field = screen.querySelector<HTMLTextAreaElement>('.shot textarea')!
  field.value = '海边'
  field.dispatchEvent(new Event('input'))
  // Vue gathers changes and applies them later, so the updated hooks have not run before this
  // tick.
  await nextTick()
  expect(redrawn.filter((name) => name === 'shot-card')).toHaveLength(1)
  app.unmount()
})
