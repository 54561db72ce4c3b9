import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

const require = createRequire(import.meta.url)
const filesBelow = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))

/** A component imported from Vant brings its own style along, so that pages load only what they draw. */
export function vantStyles(): Plugin {
  const importFromVant = /import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g
  const toKebab = (name: string) => name.replace(/\B([A-Z])/g, '-$1').toLowerCase()
  return {
    name: 'vant-styles',
    enforce: 'pre',
    transform(code, id) {
      if (!id.includes('/src/') || !code.includes('vant')) return
      const names = [...code.matchAll(importFromVant)]
        .flatMap(([, list]) => list!.split(','))
        .map((item) => item.trim().split(/\s+as\s+/)[0]!)
        .filter((name) => /^[A-Z]/.test(name))
      const styles = names.map((name) => `import 'vant/es/${toKebab(name)}/style/index'`)
      // Behind the last import of a component's script, where an import is allowed again.
      return styles.length
        ? code.replace(importFromVant, (found) => `${styles.join(';')};${found}`)
        : undefined
    },
  }
}

/**
 * `virtual:icons.css` holds the remixicon icons whose names stand in the sources, each as a mask that takes
 * the text colour. The whole icon font would be sixty times as large.
 */
export function usedIcons(): Plugin {
  const id = 'virtual:icons.css'
  const icons = new Map(
    filesBelow(join(dirname(require.resolve('remixicon/package.json')), 'icons')).map((file) => [
      file.replace(/^.*[\\/]|\.svg$/g, ''),
      file,
    ]),
  )
  const usedNames = () => {
    const sources = filesBelow('src').filter((file) => /\.(vue|ts)$/.test(file))
    const names = sources.flatMap((file) => readFileSync(file, 'utf8').match(/\bri-[a-z0-9-]+/g) ?? [])
    return [...new Set(names)]
      .map((name) => name.slice(3))
      .filter((name) => icons.has(name))
      .sort()
  }
  const rule = (name: string) => {
    const picture = encodeURIComponent(readFileSync(icons.get(name)!, 'utf8').trim()).replace(/'/g, '%27')
    return `.ri-${name}{--ri:url('data:image/svg+xml,${picture}')}`
  }
  return {
    name: 'used-icons',
    resolveId: (source) => (source === id ? `\0${id}` : undefined),
    load: (source) => (source === `\0${id}` ? usedNames().map(rule).join('\n') : undefined),
    handleHotUpdate({ server }) {
      const styles = server.moduleGraph.getModuleById(`\0${id}`)
      if (styles) server.moduleGraph.invalidateModule(styles)
    },
  }
}

/** The page's own text brings the app's style sheet along, so that its first frame is drawn before anything else arrives. */
export function inlineStyles(): Plugin {
  return {
    name: 'inline-styles',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle = {} }) =>
        html.replace(/<link rel="stylesheet"[^>]*\/(assets\/[^"]+)">/g, (link, file: string) => {
          const sheet = bundle[file]
          return sheet?.type === 'asset' ? `<style>${sheet.source}</style>` : link
        }),
    },
  }
}
