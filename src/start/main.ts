import { IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import { createApp } from 'vue'
import { pushPage, registerPages } from '../core/screen/pageStack.ts'
import { catchUncaughtErrors } from '../core/screen/uncaughtErrors.ts'
import { usePhone } from '../platform/phone.ts'
import '../theme.css'
import App from './App.vue'
import { PAGES } from './pageNames.ts'

const app = createApp(App).use(IonicVue, { mode: 'md' })
catchUncaughtErrors(app)
if (import.meta.env.DEV) {
  const { simulatedPhone } = await import('../../sim/phone/simulatedPhone.ts')
  usePhone(simulatedPhone())
}
registerPages(PAGES)
app.mount('#app')
await pushPage('home')
