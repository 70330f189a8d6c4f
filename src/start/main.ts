import { IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import { createApp } from 'vue'
import { modalShowTry } from '../core/screen/busy.ts'
import { setupKeyBoardFunctions } from '../core/screen/keyboard.ts'
import { registerPages, resetToPage } from '../core/screen/pageStack.ts'
import { catchUncaughtErrors } from '../core/screen/uncaughtErrors.ts'
import { browserPhone } from '../platform/browser/browserPhone.ts'
import { type Phone, usePhone } from '../platform/phone.ts'
import '../theme.css'
import App from './App.vue'
import { keepOnPhone } from './appVersion.ts'
import { connectParts } from './connectParts.ts'
import { endingInOrder } from './lifeCycle.ts'
import { openLog } from './openLog.ts'
import { PAGES } from './pageNames.ts'
import { startUp } from './startUp.ts'

// Not awaited here: a page's code may import what lies in this file's chunk, which must not wait for the page.
start()

async function start(): Promise<void> {
  usePhone(endingInOrder(await thisPhone()))
  connectParts()
  const opened = openLog()

  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
  const app = createApp(App).use(IonicVue, { mode: 'md', animated: !isStill })
  catchUncaughtErrors(app)
  setupKeyBoardFunctions()
  registerPages(PAGES)
  modalShowTry('Starting up . . .')
  app.mount('#app')

  await resetToPage('home')
  if (await opened) await startUp()
  if (import.meta.env.PROD) await keepOnPhone()
}

/** The browser's own; on a desk it lies on the dashboard of a simulated truck, and its carrier is simulated, too. */
async function thisPhone(): Promise<Phone> {
  if (!import.meta.env.DEV) return browserPhone()
  const { simulatedWorld } = await import('../../sim/world.ts')
  return simulatedWorld(browserPhone())
}
