/*
 * Starts the app in a fixed order: crash log, native shell on phones, stores, page stack, launch
 * handling, and mounting last. The import below stands first because modules are evaluated in
 * import order.
 */
import './shell/oldPhones'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { askForFirstPictures } from './pages/index/modules/useHomeContent'
import { routes } from './routes'
import { isPrivacyAgreed } from './service/session/privacy'
import { app as shellApp } from './shell/app'
import { pageStack } from './shell/pages'
import { launch, onAppShow } from './startup'
import { catchViewErrors, startCrashLog } from './utils/crashLog'
import 'virtual:icons.css'
import './static/icons.css'
import './static/tokens.css'
import './static/components.css'
import './static/app.css'

/** Lets the browser draw and answer the user between two steps. */
const nextTask = () => new Promise((resolve) => setTimeout(resolve))

async function start() {
  startCrashLog()
  if (import.meta.env.MODE === 'phone') {
    // Imported on demand, so other modes never run the native module.
    const { takeOver, takeUpLastVisit } = await import('./shell/native')
    await takeUpLastVisit()
    takeOver(isPrivacyAgreed())
  }
  const app = createApp(App)
  catchViewErrors(app)
  app.use(createPinia())
  await nextTask()

  const link = shellApp.launchOptions()
  pageStack.start(routes)
  const startsAtHome = pageStack.top?.route === 'pages/index/index'
  // Asked for before the launch work, so both overlap, and awaited just before mounting. On
  // another start page this is false and the await holds nothing up.
  const firstPictures = startsAtHome && askForFirstPictures()
  launch(link)
  onAppShow(link)
  shellApp.onShow(onAppShow)
  await nextTask()
  await firstPictures

  app.mount('#app')
}
void start()
