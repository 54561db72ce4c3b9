/** Files that outlive a reload. Where the browser keeps none, nothing is there afterwards. */
const shelf = async () => caches.open('kept-files')
const addressOf = (name: string) => `/kept-files/${encodeURIComponent(name)}`

export const keptFiles = {
  /** Answers whether it is kept. */
  async write(name: string, content: Blob): Promise<boolean> {
    try {
      await (await shelf()).put(addressOf(name), new Response(content))
      return true
    } catch {
      return false
    }
  },
  async read(name: string): Promise<Blob | undefined> {
    try {
      return await (await (await shelf()).match(addressOf(name)))?.blob()
    } catch {
      return undefined
    }
  },
  async remove(name: string): Promise<void> {
    await shelf()
      .then((files) => files.delete(addressOf(name)))
      .catch(() => false)
  },
}
