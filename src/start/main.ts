import { IonicVue } from '@ionic/vue'
import '@ionic/vue/css/core.css'
import { createApp } from 'vue'
import { modalShowTry } from '../core/screen/busy.ts'
import { setupKeyBoardFunctions } from '../core/screen/keyboard.ts'
import { registerPages, resetToPages } from '../core/screen/pageStack.ts'
import { catchUncaughtErrors } from '../core/screen/uncaughtErrors.ts'
import { wait } from '../core/timers.ts'
import HomePage from '../home/HomePage.vue'
import LoginPage from '../login/LoginPage.vue'
import { browserPhone } from '../platform/browser/browserPhone.ts'
import { type Phone, usePhone } from '../platform/phone.ts'
import '../theme.css'
import App from './App.vue'
import { keepOnPhone } from './appVersion.ts'
import { connectParts } from './connectParts.ts'
import { endingInOrder } from './lifeCycle.ts'
import { openLog } from './openLog.ts'
import { PAGES } from './pageNames.ts'
import { noteWhetherSignedIn, wasSignedIn } from './signedIn.ts'
import { startUp } from './startUp.ts'
import { databases } from './stores.ts'

/** One of them shows at every start, so they lie in its own file. */
const FIRST_PAGES = {
  home: async () => ({ default: HomePage }),
  login: async () => ({ default: LoginPage }),
}

/** Two frames of a slow phone, in ms. */
const UNTIL_SHOWN = 50

start()

async function start(): Promise<void> {
  usePhone(endingInOrder(await thisPhone()))
  showPages()
  if (wasSignedIn()) modalShowTry('Starting up . . .')
  else {
    // Whoever has to sign in needn't wait for the log.
    await resetToPages('home', 'login')
    await wait(UNTIL_SHOWN)
  }

  connectParts()
  if (await openLog()) {
    noteWhetherSignedIn()
    await startUp()
  }
  if (import.meta.env.PROD) await keepOnPhone()
}

/** The browser's own; on a desk it lies on the dashboard of a simulated truck, and its carrier is simulated, too. */
async function thisPhone(): Promise<Phone> {
  const browser = browserPhone(databases)
  if (!import.meta.env.DEV) return browser
  const { simulatedWorld } = await import('../../sim/world.ts')
  return simulatedWorld(browser)
}

function showPages(): void {
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
  const app = createApp(App).use(IonicVue, { mode: 'md', animated: !isStill })
  catchUncaughtErrors(app)
  setupKeyBoardFunctions()
  registerPages({ ...PAGES, ...FIRST_PAGES })
  app.mount('#app')
}
