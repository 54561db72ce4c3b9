import { ref } from 'vue'
import { askRecord } from '@/service/askService'
import { storage } from '@/shell/storage'
import { asRecord, asText } from '@/utils/values'

const key = 'user_index_tutorial_info'

function readTitle(): string {
  try {
    return asText(asRecord(JSON.parse(asText(storage.get(key)))).title)
  } catch {
    return ''
  }
}

/** The name of the tenant's own page, which stands in the menu from the last visit on. */
export function useTutorial() {
  const title = ref(readTitle())

  async function refresh() {
    const article = await askRecord('Tenant.GetArticle', { name: 'tutorial' }).catch(() => undefined)
    if (!article?.title || !article.content) return
    title.value = asText(article.title)
    storage.set(key, JSON.stringify({ title: article.title, content: article.content }))
  }
  return { title, refresh }
}
