// Makes the app into two finished projects, for Xcode and for Android Studio. README.md tells what to do with them.
import { spawnSync } from 'node:child_process'
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import sharp from 'sharp'
import { build, loadEnv } from 'vite'
import packageJson from '../package.json' with { type: 'json' }

const folder = process.env.PHONE_FOLDER ?? 'dist'
const settings = loadEnv('phone', '.', ['APP_', 'APPLE_', 'VITE_'])
const { APP_ID = '', APP_LOGO = '', APPLE_TEAM = '', VITE_APP_NAME = '', VITE_APP_BUILD = '458' } = settings
const { version } = packageJson

/** Android's code lies in folders that are named by `APP_ID`, where these may not stand. */
const javaWords =
  'abstract|assert|boolean|break|byte|case|catch|char|class|const|continue|default|do|double|else|enum|extends|' +
  'false|final|finally|float|for|goto|if|implements|import|instanceof|int|interface|long|native|new|null|package|' +
  'private|protected|public|return|short|static|strictfp|super|switch|synchronized|this|throw|throws|transient|' +
  'true|try|void|volatile|while'

/** Some end up in native code, where a wrong letter would stop the build or change its meaning. */
const rules: [name: string, rule: RegExp, looksLike: string][] = [
  ['VITE_SITE_ROOT', /^https:\/\/[^\s/]+\S*$/i, 'the address of the service, with https://'],
  ['VITE_APP_NAME', /\S/, 'the name below its icon'],
  // Apple takes no underscore, Android no hyphen.
  ['APP_ID', /^[a-z][a-z\d]*(\.[a-z][a-z\d]*)+$/i, 'words of letters and digits, such as com.example.create'],
  ['APP_ID', new RegExp(`^(?!.*\\b(${javaWords})\\b)`), 'without a word of the language Java, such as "new"'],
  ['APP_LOGO', /\.png$/i, 'a square PNG of 1024 pixels'],
  ['APPLE_TEAM', /^([A-Z0-9]{10})?$/, 'the ten letters and digits by which Apple knows you'],
  ['VITE_APP_BUILD', /^([1-9]\d{0,8})?$/, 'a number from 1'],
]

async function checkSettings() {
  for (const [name, rule, looksLike] of rules)
    if (!rule.test(settings[name] ?? ''))
      throw new Error(`The app needs ${name}: ${looksLike}. README.md tells about the settings.`)
  const logo = await sharp(APP_LOGO)
    .metadata()
    .catch(() => undefined)
  if (!logo) throw new Error(`APP_LOGO names no picture: ${APP_LOGO}`)
  if (logo.width !== logo.height || logo.width < 1024)
    throw new Error(`APP_LOGO has ${logo.width} × ${logo.height} pixels. The stores need 1024 × 1024.`)
}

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

const plist = (content: string) => `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
${content}
</dict>
</plist>
`

/** Why the plug-ins ask iPhones when a file was changed, and what they have kept for the app. */
const privacyReasons = [
  ['FileTimestamp', 'C617.1'],
  ['UserDefaults', 'CA92.1'],
].map(
  ([name, reason]) => `<dict>
  <key>NSPrivacyAccessedAPIType</key><string>NSPrivacyAccessedAPICategory${name}</string>
  <key>NSPrivacyAccessedAPITypeReasons</key><array><string>${reason}</string></array>
</dict>`,
)

const wechatActivity = (name: string) =>
  `package ${APP_ID}.wxapi;

public class ${name} extends ee.forgr.plugin.capacitor_wechat.WechatResponseActivity {}
`

const xmlName = VITE_APP_NAME.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

const androidSource = join('android/app/src/main/java', ...APP_ID.split('.'))

const everything = ['root', 'file', 'database', 'sharedpref', 'external']
  .map((domain) => `<exclude domain="${domain}" />`)
  .join('')

/** Files that the projects don't have yet. */
const newFiles: Record<string, string> = {
  'ios/App/App/App.entitlements': plist(
    '<key>com.apple.developer.applesignin</key><array><string>Default</string></array>',
  ),
  'ios/App/App/PrivacyInfo.xcprivacy': plist(
    `<key>NSPrivacyTracking</key><false/>
<key>NSPrivacyAccessedAPITypes</key><array>${privacyReasons.join('')}</array>`,
  ),
  // Some phones hand an app's data to a new phone though it allows no backup. A login would wander with them.
  'android/app/src/main/res/xml/stays_here.xml': `<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
${['cloud-backup', 'device-transfer'].map((way) => `    <${way}>${everything}</${way}>`).join('\n')}
</data-extraction-rules>
`,
  // The logo while the app starts. `drawPictures` draws it.
  'android/app/src/main/res/drawable-nodpi/start.png': '',
  [`${androidSource}/MainActivity.java`]: `package ${APP_ID};

${readFileSync('src/shell/native/MainActivity.java', 'utf8')}`,
  // WeChat looks for these two by their names.
  [`${androidSource}/wxapi/WXEntryActivity.java`]: wechatActivity('WXEntryActivity'),
  [`${androidSource}/wxapi/WXPayEntryActivity.java`]: wechatActivity('WXPayEntryActivity'),
}

/** Xcode names each part by 24 digits of its own choice. */
const privacyFile = '9F00C0DE0000000000000001 /* PrivacyInfo.xcprivacy */'
const privacyInApp = '9F00C0DE0000000000000002 /* PrivacyInfo.xcprivacy in Resources */'

const before = (place: string, text: string): [string, string] => [place, `${text}\n${place}`]
const after = (place: string, text: string): [string, string] => [place, `${place}\n${text}`]

const activity = (name: string) => `        <activity
            android:name=".wxapi.${name}"
            android:exported="true"
            android:launchMode="singleTask"
            android:taskAffinity="\${applicationId}"
            android:theme="@android:style/Theme.Translucent.NoTitleBar" />
`
const permission = (name: string, more = '') =>
  `    <uses-permission android:name="android.permission.${name}"${more} />`
const untilAndroid10 = ' android:maxSdkVersion="29"'

/** Made for iOS 14, for which Xcode can't build Capacitor. So the project takes a copy that is made for 15. */
const signIn = 'node_modules/@capacitor-community/apple-sign-in'
const signInPath = relative(join(folder, 'ios/App/CapApp-SPM'), signIn).split(sep).join('/')

/** What the projects say differently from a new one: each place, and what stands there instead. */
const changes: Record<string, [place: string, text: string][]> = {
  'ios/App/App/Info.plist': [
    ['My App', xmlName],
    ['<string>en</string>', '<string>zh_CN</string>'],
    before(
      '</dict>\n</plist>',
      `	<key>NSCameraUsageDescription</key>
	<string>用于拍摄照片和视频，作为您创作的素材</string>
	<key>NSMicrophoneUsageDescription</key>
	<string>用于录制声音，制作配音、复刻音色和语音输入</string>
	<key>NSPhotoLibraryUsageDescription</key>
	<string>用于从相册选择照片和视频，作为您创作的素材</string>
	<key>NSPhotoLibraryAddUsageDescription</key>
	<string>用于把您创作的图片和视频保存到相册</string>
	<key>UIFileSharingEnabled</key>
	<true/>
	<key>LSSupportsOpeningDocumentsInPlace</key>
	<true/>
	<key>UIUserInterfaceStyle</key>
	<string>Light</string>
	<key>ITSAppUsesNonExemptEncryption</key>
	<false/>`,
    ),
  ],
  // An iPhone would show it after a reload that was interrupted by another.
  'ios/App/App/capacitor.config.json': [['"errorPath": "outdated.html"', '']],
  'ios/App/CapApp-SPM/Package.swift': [[signInPath, '../../apple-sign-in']],
  'ios/apple-sign-in/Package.swift': [['.iOS(.v14)', '.iOS(.v15)']],
  'ios/App/App/SceneDelegate.swift': [
    [
      'window?.rootViewController = CAPBridgeViewController()',
      'let page = CAPBridgeViewController()\n        window?.rootViewController = page',
    ],
    after(
      'window?.makeKeyAndVisible()',
      '        page.loadViewIfNeeded()\n        page.webView?.allowsBackForwardNavigationGestures = true',
    ),
  ],
  'ios/App/App.xcodeproj/project.pbxproj': [
    ['MARKETING_VERSION = 1.0;', `MARKETING_VERSION = ${version};`],
    ['CURRENT_PROJECT_VERSION = 1;', `CURRENT_PROJECT_VERSION = ${VITE_APP_BUILD || 458};`],
    // The pages need no newer one, and no older one draws them.
    ['IPHONEOS_DEPLOYMENT_TARGET = 15.0;', 'IPHONEOS_DEPLOYMENT_TARGET = 15.4;'],
    // iPads show it as on an iPhone. The store would want pictures of a look that the pages don't have.
    ['TARGETED_DEVICE_FAMILY = "1,2";', 'TARGETED_DEVICE_FAMILY = 1;'],
    after(
      'CODE_SIGN_STYLE = Automatic;',
      `				CODE_SIGN_ENTITLEMENTS = App/App.entitlements;
				DEVELOPMENT_TEAM = "${APPLE_TEAM}";`,
    ),
    before(
      '/* End PBXBuildFile section */',
      `		${privacyInApp} = {isa = PBXBuildFile; fileRef = ${privacyFile}; };`,
    ),
    before(
      '/* End PBXFileReference section */',
      `		${privacyFile} = {isa = PBXFileReference; lastKnownFileType = text.xml; path = PrivacyInfo.xcprivacy; sourceTree = "<group>"; };`,
    ),
    after('504EC3131FED79650016851F /* Info.plist */,', `				${privacyFile},`),
    after('504EC3121FED79650016851F /* LaunchScreen.storyboard in Resources */,', `				${privacyInApp},`),
  ],
  'ios/capacitor-cordova-ios-plugins/sources/CordovaPluginPurchase/InAppPurchase.m': [
    // A page that begins anew, such as when the phone needed its memory, hears of all open charges like a new app.
    after(
      'DLog(@"setup: OK");',
      '        SKPaymentQueue *queue = [SKPaymentQueue defaultQueue];\n        [self paymentQueue:queue updatedTransactions:queue.transactions];',
    ),
    // Who then allows payments in the settings needs no new start.
    after(
      'NSLog(@"[CdvPurchase.AppleAppStore.objc] Initialization failed: payments are disabled.");',
      '        return;',
    ),
  ],
  'android/app/build.gradle': [
    ['versionCode 1\n', `versionCode ${VITE_APP_BUILD || 458}\n`],
    ['versionName "1.0"', `versionName "${version}"`],
  ],
  'android/app/src/main/AndroidManifest.xml': [
    // A login would wander to another phone.
    [
      'android:allowBackup="true"',
      `android:allowBackup="false"
        android:dataExtractionRules="@xml/stays_here"
        android:requestLegacyExternalStorage="true"`,
    ],
    // Until the pages say which of them may turn.
    after('android:name=".MainActivity"', '            android:screenOrientation="portrait"'),
    before('        <provider', activity('WXEntryActivity') + activity('WXPayEntryActivity')),
    after(
      permission('INTERNET'),
      [
        // Without it, the page never hears that the network is gone or back.
        permission('ACCESS_NETWORK_STATE'),
        permission('CAMERA'),
        permission('RECORD_AUDIO'),
        permission('MODIFY_AUDIO_SETTINGS'),
        permission('READ_EXTERNAL_STORAGE', untilAndroid10),
        permission('WRITE_EXTERNAL_STORAGE', untilAndroid10),
        '    <uses-feature android:name="android.hardware.camera" android:required="false" />',
        '    <uses-feature android:name="android.hardware.microphone" android:required="false" />',
        // Android hides all other apps, even the camera.
        '    <queries>',
        '        <package android:name="com.tencent.mm" />',
        '        <intent><action android:name="android.media.action.IMAGE_CAPTURE" /></intent>',
        '        <intent><action android:name="android.media.action.VIDEO_CAPTURE" /></intent>',
        '    </queries>',
      ].join('\n'),
    ),
  ],
  // In quotes, no sign has a meaning of its own but these two.
  'android/app/src/main/res/values/strings.xml': [['My App', `"${xmlName.replace(/["\\]/g, '\\$&')}"`]],
  // White in dark mode, too: the pages know no other.
  'android/app/src/main/res/values/styles.xml': [
    ['Theme.AppCompat.DayNight.NoActionBar', 'Theme.AppCompat.Light.NoActionBar'],
    after(
      '<item name="android:background">@null</item>',
      '        <item name="android:windowBackground">@android:color/white</item>',
    ),
    [
      '<item name="android:background">@drawable/splash</item>',
      `<item name="windowSplashScreenBackground">#ffffff</item>
        <item name="windowSplashScreenAnimatedIcon">@drawable/start</item>`,
    ],
  ],
}

function write(path: string, text: string) {
  mkdirSync(dirname(join(folder, path)), { recursive: true })
  writeFileSync(join(folder, path), text)
}

function applyChanges() {
  for (const [path, text] of Object.entries(newFiles)) write(path, text)
  for (const [path, places] of Object.entries(changes)) {
    let text = readFileSync(join(folder, path), 'utf8')
    for (const [place, content] of places) {
      if (!text.includes(place)) throw new Error(`${path} has no longer "${place}". See scripts/phone.ts.`)
      text = text.replaceAll(place, () => content)
    }
    write(path, text)
  }
}

interface Look {
  /** Of the picture's shorter side. */
  share: number
  isClear?: boolean
  isRound?: boolean
  /** Of a new picture. The others keep theirs. */
  size?: number
}
/** How the logo stands in the projects' pictures. */
const looks: [name: RegExp, look: Look][] = [
  [/AppIcon.*\.png$|ic_launcher\.png$/, { share: 1 }],
  [/ic_launcher_round\.png$/, { share: 1, isRound: true }],
  // Phones cut a shape of their own out of the middle two thirds.
  [/ic_launcher_foreground\.png$/, { share: 2 / 3, isClear: true }],
  // The whole logo within a circle of two thirds.
  [/start\.png$/, { share: 0.45, isClear: true, size: 1152 }],
  [/splash.*\.png$/, { share: 1 / 4 }],
]

async function drawLogo(path: string, { share, isClear, isRound, size }: Look) {
  const { width, height } = size ? { width: size, height: size } : await sharp(path).metadata()
  const side = Math.round(Math.min(width, height) * share)
  const logo = await sharp(APP_LOGO).resize(side, side).png().toBuffer()
  const background = isClear ? '#ffffff00' : '#ffffff'
  const drawn = await sharp({ create: { width, height, channels: 4, background } })
    .composite([{ input: logo }])
    .png()
    .toBuffer()
  const circle = `<svg width="${width}" height="${height}"><circle cx="50%" cy="50%" r="50%"/></svg>`
  if (isRound)
    await sharp(drawn)
      .composite([{ input: Buffer.from(circle), blend: 'dest-in' }])
      .toFile(path)
  // Apple takes no icon that could be seen through.
  else if (isClear) await sharp(drawn).toFile(path)
  else await sharp(drawn).removeAlpha().toFile(path)
}

async function drawPictures() {
  const files = ['ios/App/App/Assets.xcassets', 'android/app/src/main/res'].flatMap((place) =>
    readdirSync(join(folder, place), { recursive: true, encoding: 'utf8' }).map((file) =>
      join(folder, place, file),
    ),
  )
  await Promise.all(
    files.map((file) => {
      const [, look] = looks.find(([name]) => name.test(file)) ?? []
      return look && drawLogo(file, look)
    }),
  )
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
  for (const part of ['Package.swift', 'ios/Sources', 'ios/Tests'])
    cpSync(join(signIn, part), join(folder, 'ios/apple-sign-in', part), { recursive: true })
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
