import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { APP_ID, APPLE_TEAM, folder, version, VITE_APP_BUILD, VITE_APP_NAME } from './settings'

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

/** WeChat's kit, in the plug-in's version. The plug-in keeps it to itself, but the app's two activities need it, too. */
const wechatKit = /implementation "com\.tencent\.mm\..+"/.exec(
  readFileSync('node_modules/@capgo/capacitor-wechat/android/build.gradle', 'utf8'),
)?.[0]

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
    after("implementation project(':capacitor-android')", `    ${wechatKit}`),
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

export function write(path: string, text: string) {
  mkdirSync(dirname(join(folder, path)), { recursive: true })
  writeFileSync(join(folder, path), text)
}

export function applyChanges() {
  for (const part of ['Package.swift', 'ios/Sources', 'ios/Tests'])
    cpSync(join(signIn, part), join(folder, 'ios/apple-sign-in', part), { recursive: true })
  for (const [path, text] of Object.entries(newFiles)) write(path, text)
  for (const [path, places] of Object.entries(changes)) {
    let text = readFileSync(join(folder, path), 'utf8')
    for (const [place, content] of places) {
      if (!text.includes(place))
        throw new Error(`${path} has no longer "${place}". See scripts/phone/changes.ts.`)
      text = text.replaceAll(place, () => content)
    }
    write(path, text)
  }
}
