/*
 * Runs the command that writes the iOS and Android projects, first with settings it must refuse,
 * then with good ones, and reads the written files back. Property lists and manifests are parsed
 * by the browser page's own XML parser, Xcode's project file by a small parser here, and the rest
 * is matched as text. The reading helpers take paths relative to `projects`, and what they read is
 * there once the command has run.
 */
import { execFile } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { join, parse } from 'node:path'
import { promisify } from 'node:util'
import { expect, type Page, test } from '@playwright/test'
import { projects } from './playedPhone'

const run = promisify(execFile)
const read = (path: string) => readFileSync(join(projects, path), 'utf8')

/** The values of a property list by their names, or a list of them. */
const readPlist = (page: Page, path: string) =>
  page.evaluate((text) => {
    // The parser doesn't throw on broken XML but returns a document with a `parsererror` element,
    // so that has to be looked for.
    const list = new DOMParser().parseFromString(text, 'text/xml')
    if (list.querySelector('parsererror')) throw new Error(text)
    const valueOf = ({ tagName, children, textContent }: Element): unknown => {
      if (tagName === 'array') return [...children].map(valueOf)
      // `<true/>` has no text, so its tag name stands in for it and the tests expect the string
      // 'true'. An empty `<string/>` likewise becomes 'string'.
      if (tagName !== 'dict') return textContent || tagName
      // A dict lists key, value, key, value, so the even children are the keys and each one's next
      // sibling is its value.
      const keys = [...children].filter((_, index) => index % 2 === 0)
      return Object.fromEntries(keys.map((key) => [key.textContent, valueOf(key.nextElementSibling!)]))
    }
    // The root is the `plist` element, and its one child holds the values.
    return valueOf(list.documentElement.firstElementChild!)
  }, read(path))

/** What the elements of one kind say under one name. */
const readXml = (page: Page, path: string, element: string, attribute: string) =>
  page.evaluate(
    ([text, tag, name]) => {
      const document = new DOMParser().parseFromString(text!, 'text/xml')
      if (document.querySelector('parsererror')) throw new Error(text)
      // The name is matched with its prefix, as in "android:name". An element without the
      // attribute gives null, so it still shows up in the list.
      return [...document.getElementsByTagName(tag!)].map((found) => found.getAttribute(name!))
    },
    [read(path), element, attribute],
  )

type Part = Record<string, unknown>
/** Xcode's project file: `{ name = value; }`, `( value, )`, words, quoted words and comments. */
function readXcodeProject(): Record<string, Part> {
  const text = read('ios/App/App.xcodeproj/project.pbxproj')
  // Comments and quoted words are matched whole before single signs and bare words. So "//" or ";"
  // inside quotes splits nothing, and a brace inside a comment opens no part.
  const words = text.match(/\/\*[^]*?\*\/|\/\/.*|"(?:\\.|[^"\\])*"|[{}();=,]|[^\s{}();=,]+/g)!
  const rest = words.filter((word) => !/^\/[/*]/.test(word))
  // Takes the next word off `rest`, which all the calls of `value` share. With `wanted`, any other
  // word stops the reading, and the error shows what follows it.
  const take = (wanted?: string) => {
    const word = rest.shift()
    if (wanted && word !== wanted)
      throw new Error(`"${wanted}" expected before ${rest.slice(0, 9).join(' ')}`)
    return word!
  }
  // Reads one value and leaves `rest` just behind it, calling itself for what is nested. `{ a =
  // (b, "c d", ); }` becomes `{ a: ['b', 'c d'] }`.
  function value(): unknown {
    const word = take()
    if (word === '(') {
      const list = []
      while (rest[0] !== ')') {
        list.push(value())
        // The comma after the last value may be there or not: `(a, b)` and `(a, b, )` give the
        // same list.
        if (rest[0] !== ')') take(',')
      }
      take(')')
      return list
    }
    // Only the outer quotes go, and escapes inside stay as written. Names are not stripped, so a
    // quoted name keeps its quotes as a key.
    if (word !== '{') return word.replace(/^"(.*)"$/s, '$1')
    const part: Part = {}
    while (rest[0] !== '}') {
      const name = take()
      take('=')
      part[name] = value()
      take(';')
    }
    take('}')
    return part
  }
  // `objects` maps each id to its part. Parts refer to each other by these ids, and `isa` tells
  // their kind.
  return (value() as { objects: Record<string, Part> }).objects
}

/**
 * Node lets variables that are already set win over those in the env file. That is how a test
 * replaces a single setting and keeps the rest of the example.
 */
const command = ['--env-file=e2e/phone/example.env', '--import', 'tsx', 'scripts/phone.ts']

test('settings that no store or compiler takes stop the command', async () => {
  // Each entry spoils one setting. Android takes no hyphen in an app's id, Apple takes no
  // underscore, and `new` is a reserved word in Java.
  const refused = [
    { VITE_SITE_ROOT: 'http://ai.example.com' },
    { VITE_APP_NAME: '' },
    { APP_ID: 'com.my-company.create' },
    { APP_ID: 'com.my_company.create' },
    { APP_ID: 'com.example.new' },
    { APP_LOGO: 'e2e/phone/none.png' },
    { APPLE_TEAM: 'Example Ltd.' },
    { VITE_WECHAT_APP_ID: 'gh_0123456789ab' },
    { VITE_APP_BUILD: '046' },
  ]
  for (const setting of refused) {
    // A command that fails rejects with an error that carries `stderr`, so both outcomes are read
    // the same way.
    const { stderr } = await run('node', command, { env: { ...process.env, ...setting } }).catch(
      (error) => error,
    )
    // The dot matches no line break, so the whole output has to be one line that names the
    // setting. A stack trace would fail here.
    expect(stderr).toMatch(new RegExp(`^.*${Object.keys(setting)[0]}.*\n$`))
  }
})

test('one command writes two finished projects', async ({ page }, info) => {
  test.setTimeout(300_000)
  // As on a Mac with Android Studio, where Capacitor would start Gradle.
  mkdirSync(info.outputPath('Library/Android/sdk'), { recursive: true })
  // HOME points to the test's own folder, where the SDK folder has just been made, so the result
  // doesn't hang on what the real home holds.
  await run('node', command, { env: { ...process.env, HOME: info.outputDir } })
  expect(existsSync(join(projects, 'android/local.properties'))).toBe(false)

  const chinese = expect.stringMatching(/^用于.{8,}$/)
  // The name holds "&", quotes and "$1" because XML needs the first escaped, and a careless text
  // replacement would swallow the last.
  expect(await readPlist(page, 'ios/App/App/Info.plist')).toMatchObject({
    CFBundleDisplayName: "例子 & 'AI'创作$1",
    CFBundleDevelopmentRegion: 'zh_CN',
    NSCameraUsageDescription: chinese,
    NSMicrophoneUsageDescription: chinese,
    NSPhotoLibraryUsageDescription: chinese,
    NSPhotoLibraryAddUsageDescription: chinese,
    UIFileSharingEnabled: 'true',
    LSSupportsOpeningDocumentsInPlace: 'true',
    ITSAppUsesNonExemptEncryption: 'false',
  })
  // Compared as a whole, so one more entitlement fails as well.
  expect(await readPlist(page, 'ios/App/App/App.entitlements')).toEqual({
    'com.apple.developer.applesignin': ['Default'],
  })

  const parts = readXcodeProject()
  const all = (kind: string) => Object.values(parts).filter(({ isa }) => isa === kind)
  const builds = all('XCBuildConfiguration').map(({ buildSettings }) => buildSettings as Part)
  // Of the build configurations, those with an `INFOPLIST_FILE` are the app's. The count matters,
  // since the loop below would pass on an empty list.
  const builtApps = builds.filter(({ INFOPLIST_FILE }) => INFOPLIST_FILE)
  expect(builtApps).toHaveLength(2)
  for (const settings of builtApps)
    expect(settings).toMatchObject({
      PRODUCT_BUNDLE_IDENTIFIER: 'com.example.create',
      MARKETING_VERSION: '4.5.8',
      CURRENT_PROJECT_VERSION: '460',
      DEVELOPMENT_TEAM: 'A1B2C3D4E5',
      CODE_SIGN_ENTITLEMENTS: 'App/App.entitlements',
      TARGETED_DEVICE_FAMILY: '1',
    })
  // A file gets into the app by being in a resources phase, not by being in the project. The phase
  // lists ids, each leads to a part with a `fileRef`, and that leads to the part with the path.
  const inApp = all('PBXResourcesBuildPhase').flatMap(({ files }) => files as string[])
  const names = inApp.map((id) => parts[String(parts[id]!.fileRef)]!.path)
  expect(names).toContain('PrivacyInfo.xcprivacy')
  // It speaks of Android, and iPhones would show it after each load that another one has interrupted.
  expect(read('ios/App/App/capacitor.config.json')).not.toContain('outdated.html')

  const manifest = 'android/app/src/main/AndroidManifest.xml'
  // Sorted, so the order in the manifest doesn't matter, while a missing, extra or doubled entry
  // still fails.
  const sorted = async (element: string, attribute = 'android:name') =>
    (await readXml(page, manifest, element, attribute)).sort()
  expect(await sorted('uses-permission')).toEqual(
    [
      'ACCESS_NETWORK_STATE',
      'CAMERA',
      'INTERNET',
      'MODIFY_AUDIO_SETTINGS',
      'READ_EXTERNAL_STORAGE',
      'RECORD_AUDIO',
    ]
      .concat('WRITE_EXTERNAL_STORAGE')
      .map((name) => `android.permission.${name}`),
  )
  expect(await sorted('activity')).toEqual([
    '.MainActivity',
    '.wxapi.WXEntryActivity',
    '.wxapi.WXPayEntryActivity',
  ])
  expect(await sorted('package')).toEqual(['com.tencent.mm'])
  expect(await sorted('action')).toEqual([
    'android.intent.action.MAIN',
    'android.media.action.IMAGE_CAPTURE',
    'android.media.action.VIDEO_CAPTURE',
  ])
  expect(await sorted('application', 'android:allowBackup')).toEqual(['false'])
  const resources = 'android/app/src/main/res'
  // Read as raw text, because the escaping itself is the point: "&" is written as an entity, and
  // the double quotes let Android keep the apostrophes.
  expect(read(`${resources}/values/strings.xml`)).toContain(`name="app_name">"例子 &amp; 'AI'创作$1"<`)
  const files = readdirSync(join(projects, resources), { recursive: true, encoding: 'utf8' })
  for (const path of [manifest, `${resources}/values/styles.xml`])
    for (const [, kind, name] of read(path).matchAll(/"?@(drawable|mipmap|xml)\/(\w+)/g))
      expect(files.some((file) => file.startsWith(kind!) && parse(file).name === name)).toBe(true)
  const gradle = read('android/app/build.gradle')
  expect(gradle).toMatch(/versionCode 460\s+versionName "4.5.8"/)
  // The version has to be made of digits and dots, so an open one such as "+" doesn't match.
  expect(gradle).toMatch(/implementation "com\.tencent\.mm\.opensdk:[\w-]+:[\d.]+"/)

  // Both find the plug-ins' native code, each only its own.
  const native = {
    ios: [...read('ios/App/CapApp-SPM/Package.swift').matchAll(/path: "(.+?)"/g)].map(([, path]) =>
      join('ios/App/CapApp-SPM', path!),
    ),
    android: [...read('android/capacitor.settings.gradle').matchAll(/File\('(.+?)'\)/g)].map(([, path]) =>
      join('android', path!),
    ),
  }
  // The paths were joined to the folder of the file that names them, as they are relative to it.
  // The checks for `true` below also prove that neither list is empty.
  for (const path of [...native.ios, ...native.android])
    expect(existsSync(join(projects, path)), path).toBe(true)
  // For an older one, Xcode can't build Capacitor.
  for (const path of native.ios) expect(read(join(path, 'Package.swift')), path).toContain('.iOS(.v15)')
  const has = (list: string[], name: string) => list.some((path) => path.includes(name))
  expect([has(native.ios, 'wechat'), has(native.ios, 'Purchase'), has(native.ios, 'apple-sign-in')]).toEqual([
    false,
    true,
    true,
  ])
  // Apple refuses apps that hold its addresses.
  expect(has(native.ios, 'native-settings')).toBe(false)
  expect([has(native.android, 'wechat'), has(native.android, 'apple-sign-in')]).toEqual([true, false])
  expect(read('android/app/capacitor.build.gradle')).not.toContain('billing')
})
