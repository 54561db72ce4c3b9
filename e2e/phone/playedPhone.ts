import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import { type BrowserContext, type Page, test as base } from '@playwright/test'
import { accountFor, type TestAccount } from '../account'

export const projects = 'dist/example'
/** Where the example's app expects its service. */
const exampleSite = 'https://ai.example.com'

const phones = {
  android: {
    files: join(projects, 'android/app/src/main/assets/public'),
    plugins: join(projects, 'android/app/src/main/assets/capacitor.plugins.json'),
    bridge: 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js',
    end: 'androidBridge = { postMessage: (text) => hearApp(JSON.parse(text)) }',
  },
  ios: {
    files: join(projects, 'ios/App/App/public'),
    plugins: join(projects, 'ios/App/App/capacitor.config.json'),
    bridge: 'node_modules/@capacitor/ios/Capacitor/Capacitor/assets/native-bridge.js',
    end: 'webkit = { messageHandlers: { bridge: { postMessage: hearApp } } }',
  },
}

/** How plug-ins say no. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = '',
  ) {
    super(message)
  }
}

/** What the phone does when the app calls "PLUGIN.method". Anything else it does in silence. */
export type Ways = Record<string, (given: Record<string, unknown>) => unknown>

interface Call {
  type?: string
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, unknown>
  /** Of the older plug-ins. */
  service: string
  action: string
  actionArgs: unknown[]
}

/** The plug-ins' methods that the app calls. */
const methods: Record<string, string[]> = {
  App: ['exitApp', 'minimizeApp'],
  SplashScreen: ['hide'],
  KeepAwake: ['keepAwake', 'allowSleep'],
  ScreenOrientation: ['lock', 'unlock'],
  NativeSettings: ['open'],
  Clipboard: ['read', 'write'],
  Filesystem: ['writeFile', 'appendFile', 'readFile', 'deleteFile', 'getUri', 'mkdir'],
  Media: ['getAlbumsPath', 'savePhoto', 'saveVideo'],
  CapacitorWechat: ['initialize', 'isInstalled', 'auth', 'share', 'sendPaymentRequest'],
  SignInWithApple: ['authorize'],
}

/** What the phone offers: the plug-ins that the built project names. */
function headersOf(list: string) {
  const named = JSON.parse(readFileSync(list, 'utf8'))
  const classes: string[] =
    named.packageClassList ?? named.map(({ classpath }: { classpath: string }) => classpath)
  const names = classes.map((name) => name.replace(/.*\.|Plugin$/g, ''))
  return Object.entries(methods)
    .filter(([name]) => names.includes(name))
    .map(([name, own]) => ({
      name,
      methods: [{ name: 'addListener' }, ...own.map((method) => ({ name: method, rtype: 'promise' }))],
    }))
}

/** A phone with the app on it. Its pages run in the browser, and only the phone's end of the bridge is played. */
export class PlayedPhone {
  /** All calls in their order, such as "Media.savePhoto". */
  readonly calls: string[] = []
  /** The files that the app leaves for its next start. It writes them again and again, so `calls` has none of them. */
  readonly left: Record<string, unknown> = {}
  readonly #listeners = new Map<string, string>()

  constructor(
    /** Another one after each `restart`. */
    public page: Page,
    readonly ways: Ways,
  ) {}

  async hear(call: Call) {
    const isOld = call.type === 'cordova'
    const name = isOld ? `${call.service}.${call.action}` : `${call.pluginId}.${call.methodName}`
    const { path, data } = call.options ?? {}
    if (String(path).startsWith('last-')) {
      if (data) this.left[String(path)] = data
      return { ...call, success: true, data: { data: this.left[String(path)] } }
    }
    this.calls.push(name)
    if (call.methodName === 'addListener') {
      this.#listeners.set(`${call.pluginId}.${call.options.eventName}`, call.callbackId)
      return undefined
    }
    try {
      const data = await this.ways[name]?.(isOld ? { ...call.actionArgs } : call.options)
      return { ...call, success: true, data: data ?? {} }
    } catch (error) {
      const { message, code } = error as Refusal
      return { ...call, success: false, error: { message, code } }
    }
  }

  /** "hidden": the user looks at another app. */
  async turn(state: DocumentVisibilityState) {
    await this.page.evaluate((value) => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
    }, state)
  }

  /** Ends the app out of sight and starts it anew. Its web view has written nothing to disk since `stored`. */
  async restart(stored: Record<string, string>) {
    const before = this.page
    this.page = await before.context().newPage()
    await before.close()
    await this.page.addInitScript((items) => {
      if (sessionStorage.length) return
      localStorage.clear()
      Object.assign(localStorage, items)
    }, stored)
    await this.page.goto('https://localhost/')
    return this.page
  }

  /** Tells the app of an event, such as "App.backButton". */
  async tell(event: string, data: object) {
    const callbackId = this.#listeners.get(event)
    const news = { callbackId, success: true, save: true, data }
    await this.page.evaluate((result) => (window as unknown as Capacitor).Capacitor.fromNative(result), news)
  }
}
interface Capacitor {
  Capacitor: { fromNative(result: object): void }
}

/** The scripts that run before the page's own, as a phone puts them there. */
function scriptsOf({ files, plugins: list, bridge, end }: (typeof phones)['android']) {
  const read = (file: string) => readFileSync(file, 'utf8')
  const plugins = join(files, 'plugins')
  const others = existsSync(plugins)
    ? readdirSync(plugins, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.js'))
    : []
  return [
    `Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} }
     WEBVIEW_SERVER_URL = 'https://localhost'
     function answer(call) {
       if (call?.type !== 'cordova') return call && Capacitor.fromNative(call)
       const status = call.success ? 1 : 9
       cordova.require('cordova/exec').nativeCallback(call.callbackId, status, call.data ?? call.error.message, false)
     }
     hearApp = (call) => void phoneHears(call).then(answer)
     ${end}`,
    read(bridge),
    `Capacitor.PluginHeaders = ${JSON.stringify(headersOf(list))}`,
    ...['cordova.js', 'cordova_plugins.js'].map((file) => join(files, file)).map(read),
    ...others.map((file) => read(join(plugins, file))),
  ]
}

async function serveApp(context: BrowserContext, files: string, site: string) {
  const types: Record<string, string> = { '.js': 'text/javascript', '.css': 'text/css', '.html': 'text/html' }
  await context.route('https://localhost/**', async (route) => {
    const { pathname } = new URL(route.request().url())
    const path = join(files, pathname === '/' ? 'index.html' : pathname)
    const contentType = types[extname(path)]
    if (!existsSync(path)) return route.fulfill({ status: 404 })
    if (!contentType) return route.fulfill({ path })
    return route.fulfill({ contentType, body: readFileSync(path, 'utf8').replaceAll(exampleSite, site) })
  })
}

interface Fixtures {
  platform: keyof typeof phones
  account: TestAccount
  phone: PlayedPhone
}

export const test = base.extend<Fixtures>({
  platform: ['android', { option: true }],
  account: async ({ context, baseURL }, use) => {
    await use(await accountFor(context, baseURL!, 'https://localhost'))
  },
  phone: async ({ context, page, baseURL, platform }, use) => {
    const phone = new PlayedPhone(page, {})
    await serveApp(context, phones[platform].files, baseURL!)
    await context.exposeFunction('phoneHears', (call: Call) => phone.hear(call))
    for (const content of scriptsOf(phones[platform])) await context.addInitScript({ content })
    await use(phone)
  },
})
export { expect } from '@playwright/test'
