import { availableParallelism } from 'node:os'
import { defineConfig } from '@playwright/test'

// The workers read this file again and must find the port of the first reading.
const port = (process.env.E2E_PORT ??= String(20000 + (process.pid % 10000)))
const baseURL = `http://127.0.0.1:${port}`

/**
 * Chromium would draw the suggestions below its address bar for each test, and keep a process in reserve: half of the
 * work of a short test. The list takes the place of Playwright's own, which the first names come from.
 */
const unusedFeatures = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'SpareRendererForSitePerProcess',
  // The phone app's pages, which come from another address, ask the local service.
  'LocalNetworkAccessChecks',
  // No web view has it.
  'AutoupgradeMixedContent',
]

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.test.ts',
  fullyParallel: true,
  // A test keeps one core busy.
  workers: Math.min(availableParallelism(), 16),
  forbidOnly: !!process.env.CI,
  retries: process.env.CI ? 1 : 0,
  reporter: 'list',
  // Limits for a machine that is busy with other things. They cost time only when something is broken.
  timeout: 90_000,
  expect: { timeout: 20_000 },
  use: {
    baseURL,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    // Pages change at once, so that a test never meets the one that is still leaving.
    contextOptions: { reducedMotion: 'reduce' },
    actionTimeout: 20_000,
    navigationTimeout: 60_000,
    screenshot: 'only-on-failure',
    // Recording every test would take as long as the tests themselves; `--trace=on` records those you ask for.
    trace: 'on-first-retry',
    launchOptions: {
      executablePath: process.env.CHROMIUM_PATH || undefined,
      // A microphone that beeps, and a user who lets the page use it.
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        `--disable-features=${unusedFeatures}`,
      ],
    },
  },
  projects: [
    { name: 'browser', testIgnore: 'phone/*' },
    { name: 'phone-build', testMatch: 'phone/projects.test.ts' },
    {
      name: 'phone',
      testMatch: 'phone/*.test.ts',
      testIgnore: 'phone/projects.test.ts',
      dependencies: ['phone-build'],
    },
  ],
  webServer: {
    command: 'node --import tsx stand-in/main.ts',
    url: `${baseURL}/uploads/sample/logo.svg`,
    env: { PORT: port },
    timeout: 120_000,
  },
})
