/*
 * Mounts each of the two shop pages twice against one served plan list, with `canPay` mocked first
 * as true and then as false, and compares the text on screen.
 */
import { getActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { serve, success } from '@/service/http/testing'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { phone } from '@/shell/phone'
import Memberships from '../level/index.vue'
import Points from './index.vue'

it.each([
  { shop: Points, pay: '立即支付' },
  { shop: Memberships, pay: '开通月卡' },
])(
  'who cannot pay with "$pay" is told so before the choice, with what works instead',
  async ({ shop, pay }) => {
    serve(success({ list: [{ id: 1, name: '套餐一', level: 1, price: 6, points: 600 }] }))
    for (const canPay of [true, false]) {
      vi.spyOn(phone, 'canPay').mockReturnValue(canPay)
      const app = createApp({ setup: () => (providePage(pageStack.top!), () => h(shop)) })
      const screen = document.createElement('div')
      app.use(getActivePinia()!).mount(screen)
      await vi.waitFor(() => expect(screen.textContent).toContain('套餐一'))
      expect(screen.textContent.includes(pay)).toBe(canPay)
      // The `s` flag lets `.*` run across line breaks. The order in the pattern counts: the notice
      // and both other ways must stand before the plan's name.
      expect(/暂不支持在线支付.*卡密激活.*签到领积分.*套餐一/s.test(screen.textContent)).toBe(!canPay)
      app.unmount()
    }
  },
)
