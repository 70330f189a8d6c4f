// This import comes before all others: if a driver is signed in, it opens the log.
import './phoneStorage.ts'
import { createApp } from 'vue'
import { DATABASE } from '../config/database/databaseName.ts'
import { showKeyboardWithFields } from '../core/screen/keyboard.ts'
import { registerPages, resetToPages } from '../core/screen/pages/pageStack.ts'
import { modalShowTry } from '../core/screen/prompts/busy.ts'
import { modalShowMessage } from '../core/screen/prompts/prompt.ts'
import { catchUncaughtErrors } from '../core/screen/prompts/uncaughtErrors.ts'
import { hearTaps } from '../core/screen/taps.ts'
import { translate } from '../core/text/translate.ts'
import { nextTask, wait } from '../core/time/timers.ts'
import { beginIn } from '../i18n/language.ts'
import LoginPage from '../login/form/LoginPage.vue'
import { browserPhone } from '../platform/browser/browserPhone.ts'
import { isClosed } from '../platform/browser/handset/lifeCycle.ts'
import { type Phone, phone, usePhone } from '../platform/phone.ts'
import '../theme.css'
import App from './App.vue'
import { dropKeptApp, keepOnPhone } from './appVersion.ts'
import ClosedApp from './ClosedApp.vue'
import PlainHttp from './PlainHttp.vue'
import { databases } from './phoneStorage.ts'
import { endingInOrder } from './run/endingInOrder.ts'
import { wasSignedIn } from './signedIn.ts'

/** In ms: two frames of a slow phone. */
const UNTIL_SHOWN = 50

// Without a network, and before the phone has kept the app, it begins in English.
const speaks = beginIn(navigator.language).catch(() => undefined)
if (!isSecureContext) createApp(PlainHttp).mount('#app')
else if (isClosed()) createApp(ClosedApp).mount('#app')
else start()

async function start(): Promise<void> {
  const isSignedIn = wasSignedIn()
  // A signed-in driver sees a picture of his home page first (`glance/`).
  if (isSignedIn) await drawn()
  usePhone(endingInOrder(await thisPhone()))
  if (isSignedIn) {
    // This reads all secrets at once, while the log opens.
    void phone.secrets.get('USER_KEY')
    modalShowTry('Starting up . . .')
    await nextTask()
    showPages()
    await drawn()
  } else {
    await speaks
    showPages()
    // A driver who has to sign in needn't wait for the log.
    await resetToPages('home', 'login')
    await wait(UNTIL_SHOWN)
  }
  const { startWork } = await loadWork()
  await startWork()
  if (import.meta.env.PROD) await keepOnPhone()
}

/**
 * Opens the log, unless `phoneStorage.ts` has, while the phone reads the rest of the app. Each import is a file that runs in a task of its own
 * (`vite.config.ts`). All at once, they would hold the page.
 */
async function loadWork() {
  void databases.open(DATABASE)
  try {
    await import('../location/start.ts').then(nextTask)
    await import('../upload/start.ts').then(nextTask)
    return await import('./work.ts')
  } catch {
    return askToLoadAgain()
  }
}

/** The network has failed between two files, or the phone has kept a broken one. */
async function askToLoadAgain(): Promise<never> {
  await modalShowMessage({
    title: 'The app did not load',
    msg: 'Check your internet connection and try again.',
    buttons: ['Try again'],
  })
  await dropKeptApp().catch(() => undefined)
  location.reload()
  return new Promise(() => undefined)
}

/**
 * The browser's own phone. On a desk it lies on the dashboard of a simulated truck, with a simulated carrier. The same
 * goes for an app that is built with `--mode simulated`, for tests.
 */
async function thisPhone(): Promise<Phone> {
  const browser = browserPhone(databases, translate)
  if (!import.meta.env.DEV && import.meta.env.MODE !== 'simulated') return browser
  const { simulatedWorld } = await import('../../sim/world.ts')
  return simulatedWorld(browser)
}

/** Lets the phone draw what it has before it reads on. A page out of sight isn't drawn. */
function drawn() {
  return Promise.race([new Promise(requestAnimationFrame).then(nextTask), wait(UNTIL_SHOWN)])
}

function showPages(): void {
  const app = createApp(App)
  catchUncaughtErrors(app)
  showKeyboardWithFields()
  hearTaps()
  registerPages({ home: () => import('../home/HomePage.vue'), login: async () => ({ default: LoginPage }) })
  app.mount('#app')
}
