/*
 * Mounts whole pages without a browser app around them and reads the outcome from their text, with
 * the service's answers replaced by serve. The first two tests go through open, which signs in,
 * gives the top page its query and mounts the content in a host. The last one calls ticketTalk
 * directly, since it concerns only what send makes of an answer.
 */
import { createApp, type Component, h } from 'vue'
import { getActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import MessagePage from '@/pages/message/index.vue'
import { refuse, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { pageStack, type Query } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import CustomerPage from '../customer.vue'
import { ticketTalk } from './tickets'

/** The page on screen, signed in and with this query. */
function open(content: Component, query: Query = {}) {
  useUserStore().setToken('anna')
  const page = Object.assign(pageStack.top!, { query })
  const screen = document.createElement('div')
  const host = {
    setup() {
      providePage(page)
      return () => h(content)
    },
  }
  createApp(host).use(getActivePinia()!).mount(screen)
  pageStack.setReady(page)
  // A name that no button contains makes the click throw, so a missing button fails the test.
  const tap = (name: string) =>
    [...screen.querySelectorAll('button')].find(({ textContent }) => textContent?.includes(name))!.click()
  return { screen, tap }
}

it('whoever looks for the service code can try again after a failure, and learns that there is none', async () => {
  serve(refuse(500, '服务器错误'))
  const { screen, tap } = open(CustomerPage)
  await vi.waitFor(() => expect(screen.textContent).toContain('二维码加载失败'))
  serve(success({ service_qrcode: '' }))
  tap('重新加载')
  await vi.waitFor(() => expect(screen.textContent).toContain('暂未提供客服二维码'))
  expect(screen.textContent).toContain('提交反馈')
})

// Either sign is enough for the appeal tab: a present restriction, or a ticket from an earlier
// one. A ticket_id of 0 counts as no ticket.
it.each([
  { who: 'a restricted user', notice: { banned: 1, reason: '违规' }, chosen: '账号申诉' },
  { who: 'a user with an old appeal', notice: { banned: false, ticket_id: '7' }, chosen: '账号申诉' },
  { who: 'anybody else', notice: { banned: false, ticket_id: 0 }, chosen: '反馈进度' },
])('a link to the appeal shows $who the tab $chosen', async ({ notice, chosen }) => {
  serve((method) => success(method === 'Tenant.banNotice' ? notice : { list: [], total: 0 }))
  const { screen } = open(MessagePage, { tab: 'ban' })
  await vi.waitFor(() => expect(screen.textContent).not.toContain('加载中'))
  expect(screen.querySelector('[aria-selected="true"]')!.textContent).toBe(chosen)
})

it.each([{ ret: 0 }, { ret: 403 }])(
  'a message that is refused with %o counts as not sent',
  async ({ ret }) => {
    // The call itself succeeds and the refusal stands inside the answer. Since send accepts 200 or
    // a missing ret, even a ret of 0 has to reject, with msg as the error's text.
    serve(success({ ret, msg: '内容过短' }))
    const { send } = ticketTalk({ load: 'Tenant.serviceTicketInit', send: 'Tenant.serviceTicketSend' })
    await expect(send('退款')).rejects.toThrow('内容过短')
  },
)
