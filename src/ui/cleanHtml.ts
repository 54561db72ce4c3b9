import { siteConfig } from '@/utils/site'

/** Keeps what a text needs. The login lies in the same place as the page, so no script may come with it. */
export async function cleanHtml(html: string): Promise<DocumentFragment> {
  const { default: purify } = await import('dompurify')
  const content = purify.sanitize(html, {
    USE_PROFILES: { html: true },
    // The areas of a picture map are links that would replace the app.
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select', 'map', 'area'],
    // It would be looked for beside the page. The "src" shows the same.
    FORBID_ATTR: ['srcset'],
    RETURN_DOM_FRAGMENT: true,
  })!
  for (const name of ['src', 'poster'])
    for (const media of content.querySelectorAll(`[${name}]:not([${name}^="data:"])`))
      media.setAttribute(name, siteConfig.fullUrl(media.getAttribute(name)))
  return content
}
