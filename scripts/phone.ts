// Makes the app into two finished projects, for Xcode and for Android Studio. docs/phone-apps.md tells what to do with them.
import { spawnSync } from 'node:child_process'
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { applyChanges, write } from './phone/changes'
import { drawPictures } from './phone/pictures'
import { checkSettings, folder } from './phone/settings'

const outdatedPage = `<!doctype html>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>请更新系统组件</title>
<body style="margin:30vh 32px 0;font:16px/1.6 sans-serif;text-align:center">
<h1 style="font-size:20px">手机的网页组件版本过低</h1>
<p>请在应用商店更新“Android System WebView”和“Chrome”，然后重新打开本应用。</p>
`

/** Capacitor's own command refuses Node 20, though all that it does here runs there, too. */
function capacitor(...words: string[]) {
  const code = 'require("@capacitor/cli").run()'
  const { status, stdout } = spawnSync(process.execPath, ['-e', code, 'capacitor', ...words], {
    encoding: 'utf8',
    // In a Mac's own, it would find Android's tools and start Gradle, for minutes.
    env: { ...process.env, NODE_NO_WARNINGS: '1', HOME: folder },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  if (status !== 0) throw new Error(stdout)
}

/** Browsers fetch a picture whose address begins with http:// by https. Web views would leave it out. */
const safeAddresses = [
  { tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content: 'upgrade-insecure-requests' } },
]

async function makeProjects() {
  await checkSettings()
  await build({
    mode: 'phone',
    base: '/',
    logLevel: 'warn',
    build: { outDir: `${folder}/phone` },
    plugins: [{ name: 'safe-addresses', transformIndexHtml: () => safeAddresses }],
  })
  write('phone/outdated.html', outdatedPage)
  for (const name of ['ios', 'android']) {
    rmSync(join(folder, name), { recursive: true, force: true })
    capacitor('add', name)
  }
  applyChanges()
  await drawPictures()
  console.log(`
  iPhone   ${folder}/ios/App/App.xcodeproj in Xcode: Product → Archive
  Android  ${folder}/android in Android Studio: Build → Generate Signed App Bundle or APK
`)
}

try {
  await makeProjects()
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  process.exitCode = 1
}
