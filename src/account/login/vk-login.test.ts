/*
 * Mounts the login popup on the top page of the stack and plays the way to the login page and back
 * by running that page's "show" hooks. What was passed to open must run after a return with a
 * token, and not before.
 */
import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import { getActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { useUserStore } from '@/service/user'
import { pageStack, runHooks } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import '@/service/http/testing'
import VkLogin from './vk-login.vue'

/** The popup on the page in view. */
function mountPopup(onSuccess: () => void) {
  const popup = ref<InstanceType<typeof VkLogin>>()
  const page = pageStack.top!
  const host = defineComponent(() => {
    // Ties the popup's page hooks to this page; without it, comeBack would not reach them.
    providePage(page)
    return () => h(VkLogin, { ref: popup, onSuccess })
  })
  createApp(host).use(getActivePinia()!).mount(document.createElement('div'))
  return { popup: popup.value!, comeBack: () => runHooks(page, 'show') }
}

it('goes on when the user comes back signed in from the login page, once', async () => {
  const [onSuccess, next] = [vi.fn(), vi.fn()]
  const { popup, comeBack } = mountPopup(onSuccess)
  popup.open(next)
  await nextTick()
  comeBack()
  expect(next).not.toHaveBeenCalled()

  useUserStore().setToken('token')
  comeBack()
  // A second return must not run the action again.
  comeBack()
  expect(next).toHaveBeenCalledOnce()
  expect(onSuccess).toHaveBeenCalledOnce()
})
