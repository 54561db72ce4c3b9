/*
 * Replaces the network, the dialogs and the restart with spies, so that the real client runs
 * without a service. serve decides what requests and uploads receive, and the helpers below it
 * read back what was sent and which pages are open. Importing it also starts the page stack and
 * registers a hook that resets everything between tests.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, vi } from 'vitest'
import { app } from '@/shell/app'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'
import { net, type ShellReply, type ShellRequest } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { localStore } from '@/utils/localStore'
import { apiClient } from '.'

/** For unit tests: a service that gives the answers it is told to, and a phone with nobody signed in. */
export const toast = vi.spyOn(dialogs, 'toast')
/**
 * Resolves as if the user had confirmed, so code that awaits a dialog goes on.
 */
export const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: true, text: '' })
export const restart = vi.spyOn(app, 'restart').mockReturnValue()
const request = vi.spyOn(net, 'request')
const upload = vi.spyOn(net, 'upload')

type Answer = ShellReply | ShellFailure | Promise<ShellReply>
type Service = (method: string, body: unknown) => Answer

/**
 * Being async, it turns a ShellFailure into a rejected promise, as a lost network would, and not
 * into a throw at the call.
 */
async function replyOf(answer: Answer) {
  if (answer instanceof ShellFailure) throw answer
  return answer
}
/**
 * upload passes transfer.abort to the signal's listener, so the property must exist, though it
 * does nothing here.
 */
const transferOf = (reply: Promise<ShellReply>) => Object.assign(reply, { abort() {} })
/** Uploads hand over the body as it came. */
const asText = ({ statusCode, data }: ShellReply) =>
  http(statusCode, typeof data === 'string' ? data : JSON.stringify(data))

const parametersOf = ({ url }: { url: string }) => Object.fromEntries(new URL(url).searchParams)
const methodOf = (sent: { url: string }) => parametersOf(sent).s!.replace('App.', '')

export const http = (statusCode: number, data: unknown): ShellReply => ({ statusCode, data })
export const success = (data: unknown = null) => http(200, { ret: 200, data, msg: '' })
export const refuse = (ret: number, msg: string, data: unknown = null) => http(200, { ret, msg, data })

/** From now on the service answers like this. */
export function serve(service: Service | Answer) {
  // A fixed answer is repeated for every call until serve is called again.
  const answerTo = typeof service === 'function' ? service : () => service
  request.mockImplementation((sent) =>
    transferOf(replyOf(answerTo(methodOf(sent), sent.data ?? parametersOf(sent)))),
  )
  upload.mockImplementation((sent) =>
    transferOf(replyOf(answerTo(methodOf(sent), sent.formData)).then(asText)),
  )
}

/**
 * Covers the current test only, as the hook clears the calls; uploads are not included.
 */
export const sentRequests = (): ShellRequest[] => request.mock.calls.map(([options]) => options)
export const sentMethods = () => sentRequests().map(methodOf)
export const openPages = () => pageStack.pages.map((page) => page.route)

pageStack.start({
  'pages/index/index': { tab: 0 },
  'pages/user/ban-appeal': {},
  'pages/user/bind-phone': {},
  'pages/user/login': {},
})

beforeEach(async () => {
  vi.clearAllMocks()
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  // What the last test has left open is stored as it closes.
  await pageStack.relaunch('/pages/index/index')
  localStorage.clear()
  localStore.clearMemoryCache()
  setActivePinia(createPinia())
  // These locks live in modules and outlast a test; left shut, they would suppress the next test's
  // prompt or page.
  apiClient.resetLoginLock()
  apiClient.resetBanAppealLock()
  apiClient.resetBindPhoneLock()
  serve(success())
})
