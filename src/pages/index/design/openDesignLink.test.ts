/*
 * Checks which links openDesignLink follows and where to, and what happens when the browser
 * refuses. The device is spied on, so no real browser or clipboard is needed.
 */
import { expect, it, vi } from 'vitest'
import { modal, openPages } from '@/service/http/testing'
import { device } from '@/shell/device'
import { openDesignLink } from './openDesignLink'

const openInBrowser = vi.spyOn(device, 'openInBrowser')
const copyText = vi.spyOn(device, 'copyText').mockResolvedValue()

it('opens pages in the app and addresses in the browser, and nothing else', async () => {
  openInBrowser.mockReturnValue(true)
  // The first three are neither a page nor a web address and must do nothing. The capital HTTPS
  // shows that the scheme is matched in any case.
  for (const link of ['', 'javascript:alert(1)', 'example.com', 'HTTPS://example.com', '/pages/user/login'])
    await openDesignLink(link)
  await vi.waitFor(() => expect(openPages()).toEqual(['pages/index/index', 'pages/user/login']))
  expect(openInBrowser.mock.calls).toEqual([['HTTPS://example.com']])
})

it('hands over the address when the browser does not open', async () => {
  // A false answer leads on to copying the address, and the dialog follows once the copy has
  // succeeded.
  openInBrowser.mockReturnValue(false)
  await openDesignLink('https://example.com')
  expect(copyText).toHaveBeenCalledWith('https://example.com')
  expect(modal).toHaveBeenCalledWith(expect.objectContaining({ title: '链接已复制' }))
})
