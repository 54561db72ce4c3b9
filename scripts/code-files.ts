import type { Rolldown } from 'vite'

type Context = Parameters<Rolldown.CodeSplittingNameFunction>[1]

/** Pages of different kinds. Code that the same of them need comes in one file. */
const samples = {
  works: '/src/pages/works/index.vue',
  toolbox: '/src/pages/toolbox/index.vue',
  user: '/src/pages/user/index.vue',
  login: '/src/pages/user/login.vue',
  shared: '/src/pages/works/share-detail.vue',
  banana: '/src/pages/image/banana.vue',
  calc: '/src/pages/minitools/calc.vue',
}

/** The modules that `import()` brings, with all that they need: pages, and what follows them later. */
function makeBringers() {
  const known = new Map<string, Set<string>>()
  return function bringersOf(id: string, context: Context): Set<string> {
    const found = known.get(id)
    if (found) return found
    const bringers = new Set<string>()
    const seen = new Set([id])
    for (const module of seen) {
      const { importers = [], dynamicImporters = [] } = context.getModuleInfo(module) ?? {}
      if (dynamicImporters.length) bringers.add(module.replace(/\?.*/, ''))
      for (const importer of importers) seen.add(importer)
    }
    known.set(id, bringers)
    return bringers
  }
}

/**
 * Few files instead of hundreds: a phone's network answers each one late. Nobody fetches code that only other kinds of
 * pages need, and since a module's own needs are shared by at least as many, files never import each other in circles.
 */
export function codeFiles(): Rolldown.CodeSplittingOptions {
  const bringersOf = makeBringers()
  return {
    groups: [
      { name: 'home', tags: ['$initial'] },
      // They follow every start.
      { name: 'ShellDialogs', test: /ShellDialogs|home-later|vk-state-picture|vk-privacy-popup/ },
      {
        debugName: 'pages',
        includeDependenciesRecursively: false,
        name(id, context) {
          const bringers = [...bringersOf(id, context)]
          if (bringers.length < 4) return null
          const names = Object.entries(samples)
            .filter(([, page]) => bringers.some((bringer) => bringer.endsWith(page)))
            .map(([name]) => name)
          return names.length ? `for-${names.join('-')}` : null
        },
      },
    ],
  }
}
