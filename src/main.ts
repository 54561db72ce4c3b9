import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { catchViewErrors, startCrashLog } from './utils/crashLog'
import 'virtual:icons.css'
import './static/icons.css'
import './static/tokens.css'
import './static/components.css'
import './static/app.css'

startCrashLog()
const app = createApp(App)
catchViewErrors(app)
app.use(createPinia())
app.mount('#app')
