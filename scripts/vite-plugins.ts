import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import subsetFont from 'subset-font'
import type { Plugin } from 'vite'

const require = createRequire(import.meta.url)
const filesBelow = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))

const neededSettings = ['VITE_SITE_ROOT', 'VITE_TENANT_CODE', 'VITE_APP_NAME', 'VITE_CLIENT_PLATFORM']

/**
 * A build is for users unless its mode is "demo". It stops when it could not find its service, and its folder never
 * holds the demonstration, where payments are only played.
 */
export function usersOrDemo(): Plugin {
  return {
    name: 'users-or-demo',
    apply: 'build',
    config: ({ build }, { mode }) => ({
      build: { outDir: build?.outDir ?? (mode === 'demo' ? 'dist/demo' : 'dist/h5') },
    }),
    configResolved({ mode, env }) {
      if (mode === 'demo') return
      const missing = neededSettings.filter((name) => !env[name])
      const hint = 'docs/going-live.md tells about them. For the demonstration, add --mode demo.'
      if (missing.length) throw new Error(`Users need these settings: ${missing.join(', ')}. ${hint}`)
      if (!/^https?:\/\/[^\s/]+\S*$/i.test(env.VITE_SITE_ROOT))
        throw new Error(`VITE_SITE_ROOT must begin with https:// or http://, unlike "${env.VITE_SITE_ROOT}".`)
    },
  }
}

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

/** Remixicon's names for the icons that Vant's controls draw by themselves. */
const vantIcons: Record<string, string> = {
  cross: 'close-line',
  success: 'check-line',
  fail: 'close-circle-line',
  clear: 'close-circle-fill',
  arrow: 'arrow-right-s-line',
  'arrow-left': 'arrow-left-s-line',
  'arrow-down': 'arrow-down-s-line',
  'warning-o': 'error-warning-line',
  search: 'search-line',
}

/**
 * `virtual:icons.css` names the icons of remixicon that stand in the sources, and the build makes a font of just
 * these: the whole one is ten times as large. `virtual:all-icons.css` names the others.
 */
export function usedIcons(): Plugin {
  const icons = 'virtual:icons.css'
  const allIcons = 'virtual:all-icons.css'
  const ofVant = 'virtual:vant-icons.css'
  const fonts = join(dirname(require.resolve('remixicon/package.json')), 'fonts')
  const codes = new Map(
    [
      ...readFileSync(join(fonts, 'remixicon.css'), 'utf8').matchAll(
        /\.ri-([\w-]+):before \{ content: "\\(\w+)"/g,
      ),
    ].map(([, name, code]) => [name!, code!]),
  )
  const usedNames = () => {
    const sources = filesBelow('src').filter((file) => /\.(vue|ts)$/.test(file))
    const names = sources.flatMap((file) => readFileSync(file, 'utf8').match(/(?<=\bri-)[a-z0-9-]+/g) ?? [])
    return [...new Set(names)].filter((name) => codes.has(name)).sort()
  }
  /** The second form keeps the letter from screen readers; older browsers only know the first. */
  const rule = (selector: string, name: string) => {
    const letter = `content:'\\${codes.get(name)}'`
    return `${selector}::before{${letter};${letter} / ''}`
  }
  const styles: Record<string, () => string[]> = {
    [icons]: () => usedNames().map((name) => rule(`.ri-${name}`, name)),
    [allIcons]: () => {
      const used = new Set(usedNames())
      const others = [...codes].filter(([name]) => !used.has(name))
      return others.map(([name, code]) => `.ri-${name}::before{content:'\\${code}'}`)
    },
    [ofVant]: () => [
      '.van-icon{display:inline-block;font:400 1em/1 remixicon}',
      ...Object.entries(vantIcons).map(([vant, name]) => rule(`.van-icon-${vant}`, name)),
    ],
  }
  const characters = () =>
    [...usedNames(), ...Object.values(vantIcons)].map((name) =>
      String.fromCodePoint(parseInt(codes.get(name)!, 16)),
    )

  let base = ''
  let font = ''
  return {
    name: 'used-icons',
    enforce: 'pre',
    configResolved(config) {
      base = config.base
      font = `${base}node_modules/remixicon/fonts/remixicon.woff2`
    },
    resolveId(source) {
      if (source in styles) return `\0${source}`
      return source.endsWith('/icon/index.css') ? `\0${ofVant}` : undefined
    },
    load: (id) => styles[id.slice(1)]?.().join('\n'),
    async generateBundle() {
      const whole = readFileSync(join(fonts, 'remixicon.woff2'))
      const source = await subsetFont(whole, characters().join(''), { targetFormat: 'woff2' })
      font = `${base}${this.getFileName(this.emitFile({ type: 'asset', name: 'icons.woff2', source }))}`
    },
    transformIndexHtml: () => [
      {
        tag: 'style',
        children: `@font-face{font-family:remixicon;font-display:block;src:url(${font}) format('woff2')}`,
      },
      // A preload link would hold back the first frame, which has no icons.
      { tag: 'script', children: `document.fonts.load('1em remixicon')`, injectTo: 'body' },
    ],
    handleHotUpdate({ server }) {
      const used = server.moduleGraph.getModuleById(`\0${icons}`)
      if (used) server.moduleGraph.invalidateModule(used)
    },
  }
}

/** Comments and indents of `index.html` are for us. */
const withoutNotes = (html: string) => html.replace(/<!--[^]*?-->|^ +\/[/*].*/gm, '').replace(/\n\s+/g, '\n')

/** The page's own text brings the app's style sheet along, so that its first frame is drawn before anything else arrives. */
export function inlineStyles(): Plugin {
  return {
    name: 'inline-styles',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle = {} }) =>
        withoutNotes(html).replace(
          /<link rel="stylesheet"[^>]*\/(assets\/[^"]+)">/g,
          (link, file: string) => {
            const sheet = bundle[file]
            // Without the link, code that comes later would fetch the sheet again, behind those of the pages.
            return sheet?.type === 'asset'
              ? `<style>${sheet.source}</style>${link.replace('>', ' disabled>')}`
              : link
          },
        ),
    },
  }
}
