/*
 * Configures both the build, served under /h5/, and the tests, which run in happy-dom with the
 * settings of the demo mode.
 */
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { loadEnv } from 'vite'
import { defineConfig } from 'vitest/config'
import { codeFiles } from './scripts/code-files.ts'
import { inlineStyles, usedIcons, usersOrDemo, vantStyles } from './scripts/vite-plugins.ts'

/**
 * `define` inserts its values as code, hence the quoted 'false'. It drops Vue's options API from
 * the bundle, so components must use the composition API. In the test settings `MODE` follows the
 * spread, so a loaded variable cannot replace it.
 */
export default defineConfig({
  base: '/h5/',
  plugins: [usersOrDemo(), vantStyles(), usedIcons(), vue(), inlineStyles()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false' },
  build: {
    target: ['ios15.4', 'chrome93'],
    license: { fileName: 'licenses/libraries.txt' },
    rolldownOptions: { checks: { bundlerTimings: false }, output: { codeSplitting: codeFiles() } },
  },
  test: {
    environment: 'happy-dom',
    env: { ...loadEnv('demo', '.'), MODE: 'demo' },
    silent: 'passed-only',
    // Limits for a machine that is busy with other things.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    setupFiles: 'scripts/test-setup.ts',
    // Vant's components import their style sheets, which Node cannot load by itself.
    server: { deps: { inline: ['vant'] } },
    include: ['src/**/*.test.ts', 'stand-in/**/*.test.ts', 'scripts/**/*.test.ts'],
  },
})
