import type { CapacitorConfig } from '@capacitor/cli'
import { loadEnv } from 'vite'

const { APP_ID, VITE_CLIENT_PLATFORM } = loadEnv('phone', '.', ['APP_', 'VITE_'])
const folder = process.env.PHONE_FOLDER ?? 'dist'

const both = [
  '@capacitor/app',
  '@capacitor/filesystem',
  '@capacitor/screen-orientation',
  '@capacitor/splash-screen',
  '@capacitor-community/keep-awake',
  '@capacitor-community/media',
]

/** What `scripts/phone.ts` makes the projects from, and what the app reads at its start. */
export default {
  appId: APP_ID,
  // `scripts/phone.ts` writes the tenant's in its place: Capacitor stumbles over some signs in it.
  appName: 'My App',
  webDir: `${folder}/phone`,
  appendUserAgent: VITE_CLIENT_PLATFORM,
  backgroundColor: '#ffffff',
  ios: {
    path: `${folder}/ios`,
    includePlugins: [...both, '@capacitor-community/apple-sign-in', 'cordova-plugin-purchase'],
  },
  android: {
    path: `${folder}/android`,
    includePlugins: [...both, '@capacitor/clipboard', '@capgo/capacitor-wechat', 'capacitor-native-settings'],
    // `index.html` says the same, but the oldest can't draw even that.
    minWebViewVersion: 93,
  },
  server: { errorPath: 'outdated.html' },
  plugins: {
    // Dark letters on the page's own ground, which reaches below the status bar.
    SystemBars: { style: 'LIGHT', insetsHandling: 'native', initialViewportFitValueHint: 'cover' },
    // The app ends it sooner. Should its code not come, the page can still say so.
    SplashScreen: { launchShowDuration: 3000, backgroundColor: '#ffffff' },
  },
} satisfies CapacitorConfig
