/*
 * Checks how `net.request` turns its options into a `fetch` call, and a `fetch` that rejects into
 * an error. A mock takes the place of the global `fetch`, emptied before each test, so each test
 * first sets how it answers. The last table also steers `navigator.onLine`, which decides whether
 * a HEAD probe goes out before the request itself.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { net, type ShellRequest } from './net'

const fetch = vi.fn<typeof globalThis.fetch>()
beforeEach(() => vi.stubGlobal('fetch', fetch.mockReset()))
afterEach(() => vi.unstubAllGlobals())

describe('a request', () => {
  // In the first row `page: 0` is sent while `none: null` is dropped, and "&" joins the query
  // since the address already has a "?".
  it.each<ShellRequest & { sent: string; body?: string; type?: string | null }>([
    { url: '/?s=A', data: { q: '猫&狗', page: 0, none: null }, sent: '/?s=A&q=%E7%8C%AB%26%E7%8B%97&page=0' },
    { url: '/a', data: {}, sent: '/a' },
    { url: '/a', method: 'POST', data: { n: 1 }, sent: '/a', body: '{"n":1}', type: 'application/json' },
    {
      url: '/a',
      method: 'POST',
      data: 'n=1',
      header: { 'content-type': 'text/x' },
      sent: '/a',
      body: 'n=1',
      type: 'text/x',
    },
  ])('with $data goes out as $sent $body', async ({ sent, body, type = null, ...request }) => {
    fetch.mockResolvedValue(new Response('{"ret":200}', { status: 502 }))
    await expect(net.request(request)).resolves.toEqual({ statusCode: 502, data: { ret: 200 } })

    const [address, options] = fetch.mock.lastCall!
    expect([address, options?.body]).toEqual([sent, body])
    expect(new Headers(options?.headers).get('content-type')).toBe(type)
  })

  // Known wordings become "refused" or "timeout". Others pass through unchanged, so "断开" comes
  // from the message itself, but "fail" from the prefix "request:fail".
  it.each([
    ['Could not connect to the server.', 'refused'],
    ['未能连接到服务器。', 'refused'],
    ['The request timed out.', 'timeout'],
    ['似乎已断开与互联网的连接。', '断开'],
    ['Failed to fetch', 'fail'],
  ])('that ends with "%s" tells its callers "%s"', async (message, word) => {
    fetch.mockRejectedValue(new TypeError(message))
    await expect(net.request({ url: '/a' })).rejects.toMatchObject({ errMsg: expect.stringContaining(word) })
  })

  it.each([
    { when: 'began without a network', isOnLine: false, site: 'silent', reason: 'offline', sent: false },
    { when: 'lost the network', isOnLine: true, site: 'silent', reason: 'not connected', sent: true },
    {
      when: 'was lost by a phone wrongly called offline',
      isOnLine: false,
      site: 'there',
      reason: 'not connected',
      sent: true,
    },
  ])('that $when was sent: $sent', async ({ isOnLine, site, reason, sent }) => {
    const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnLine)
    fetch.mockImplementation(async (_, options) => {
      if (options?.method === 'HEAD' && site === 'there') return new Response()
      // The phone must be offline before the rejection, or the reason would be "Failed to fetch"
      // and not "not connected".
      onLine.mockReturnValue(false)
      throw new TypeError('Failed to fetch')
    })
    await expect(net.request({ url: '/a', method: 'POST' })).rejects.toThrow(`request:fail ${reason}`)
    // The probe goes through the same mock, so only a POST proves that the request left.
    expect(fetch.mock.calls.some(([, options]) => options?.method === 'POST')).toBe(sent)
    onLine.mockRestore()
  })
})
