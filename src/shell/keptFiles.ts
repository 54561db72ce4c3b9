/** Files that outlive a reload. Where the browser keeps none, nothing is there afterwards. */
const shelf = async () => caches.open('kept-files')

/** Browsers keep only what has a web address, and an iPhone's app has none of its own. */
const site = location.protocol.startsWith('http') ? location.origin : 'https://localhost'
const addressOf = (name: string) => `${site}/kept-files/${encodeURIComponent(name)}`
const nameOf = ({ url }: Request) => decodeURIComponent(url.split('/').at(-1)!)

/** Milliseconds in which a new file's name is noted elsewhere. Before that it must not be swept away. */
const hour = 3_600_000
const isNew = (name: string) => Number(name.split('-')[0]) > Date.now() - hour

export const keptFiles = {
  /** Answers the name that it is kept by; nothing when it isn't kept. */
  async write(content: Blob): Promise<string | undefined> {
    const name = `${Date.now()}-${Math.random().toString(36).slice(2)}`
    try {
      await (await shelf()).put(addressOf(name), new Response(content))
      return name
    } catch {
      return undefined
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
  /** Removes the files whose names are noted nowhere any more. */
  async sweep(isNamed: (name: string) => boolean): Promise<void> {
    const requests = await shelf()
      .then((files) => files.keys())
      .catch(() => [])
    const left = requests.map(nameOf).filter((name) => !isNew(name) && !isNamed(name))
    await Promise.all(left.map(keptFiles.remove))
  },
}
