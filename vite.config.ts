import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { codeFiles } from './scripts/code-files.ts'
import { inlineStyles, usedIcons, vantStyles } from './scripts/vite-plugins.ts'

export default defineConfig({
  base: '/h5/',
  plugins: [vantStyles(), usedIcons(), vue(), inlineStyles()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  define: { __VUE_OPTIONS_API__: 'false' },
  build: {
    target: 'es2022',
    outDir: 'dist/h5',
    rolldownOptions: { output: { codeSplitting: codeFiles() } },
  },
  test: {
    environment: 'happy-dom',
    // Limits for a machine that is busy with other things.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    setupFiles: 'scripts/patient-tests.ts',
    // Vant's components import their style sheets, which Node cannot load by itself.
    server: { deps: { inline: ['vant'] } },
    include: ['src/**/*.test.ts', 'stand-in/**/*.test.ts'],
  },
})
