import { visitStorage } from './storage'

const startPage = () =>
  fetch(location.pathname, { cache: 'no-store' }).then(
    (answer) => (answer.ok ? answer.text() : undefined),
    () => undefined,
  )
export const doesSiteAnswer = async () => (await startPage()) !== undefined

const key = 'replaced'

/**
 * The browser may have kept the start page of a version whose other files are gone. When such a file fails and the site
 * has a newer version, the app begins anew with that one, once.
 */
export async function renewAfter(error: unknown): Promise<never> {
  const own = document.querySelector('script[type=module]')?.getAttribute('src')
  const page = await startPage()
  if (own && page && !page.includes(own) && visitStorage.get(key) !== own) {
    visitStorage.set(key, own)
    location.reload()
  }
  throw error
}
