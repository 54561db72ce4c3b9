import { ref } from 'vue'
import { askRecord } from '@/service/askService'
import { storage } from '@/shell/storage'
import { asRecord, asText } from '@/utils/values'

const key = 'user_index_tutorial_info'

function readTitle(): string | undefined {
  const stored = storage.get(key)
  if (stored === undefined) return undefined
  try {
    return asText(asRecord(JSON.parse(asText(stored))).title)
  } catch {
    return ''
  }
}

/**
 * The name of the tenant's own page, which stands in the menu from the last visit on: undefined until the service has
 * told, and empty where there is no such page.
 */
export function useTutorial() {
  const title = ref(readTitle())

  async function refresh() {
    const article = await askRecord('Tenant.GetArticle', { name: 'tutorial' }).catch(() => undefined)
    // A place that waits for ever looks broken.
    if (!article) return void (title.value ??= '')
    const isThere = article.title && article.content
    if (!isThere && title.value) return
    title.value = isThere ? asText(article.title) : ''
    storage.set(key, JSON.stringify({ title: title.value, content: isThere ? article.content : '' }))
  }
  return { title, refresh }
}
