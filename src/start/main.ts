import { IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import { createApp } from 'vue'
import { modalHideTry, modalShowTry } from '../core/screen/busy.ts'
import { pushPage, registerPages } from '../core/screen/pageStack.ts'
import { catchUncaughtErrors } from '../core/screen/uncaughtErrors.ts'
import { browserPhone } from '../platform/browser/browserPhone.ts'
import { usePhone } from '../platform/phone.ts'
import '../theme.css'
import App from './App.vue'
import { lookForNewVersion, takeNewVersion } from './appVersion.ts'
import { openLog } from './openLog.ts'
import { PAGES } from './pageNames.ts'

if (import.meta.env.PROD) await takeNewVersion()
const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
const app = createApp(App).use(IonicVue, { mode: 'md', animated: !isStill })
catchUncaughtErrors(app)
usePhone(browserPhone())
registerPages(PAGES)

modalShowTry('Starting up . . .')
app.mount('#app')
const [isOpen] = await Promise.all([openLog(), pushPage('home')])
if (isOpen) modalHideTry()
if (import.meta.env.PROD) await lookForNewVersion()
