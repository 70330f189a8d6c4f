// This import comes before all others: if a driver is signed in, it opens the log.
import './phoneStorage.ts'
import { createApp } from 'vue'
import { DATABASE } from '../config/database/databaseName.ts'
import { showKeyboardWithFields, watchTyping } from '../core/screen/keyboard.ts'
import { registerPages, resetToPages } from '../core/screen/pages/pageStack.ts'
import { modalShowTry } from '../core/screen/prompts/busy.ts'
import { modalShowMessage } from '../core/screen/prompts/prompt.ts'
import { catchUncaughtErrors } from '../core/screen/prompts/uncaughtErrors.ts'
import { hearTaps } from '../core/screen/taps.ts'
import { translate } from '../core/text/translate.ts'
import { nextFrame, nextTask } from '../core/time/timers.ts'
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

// Without a network, and before the phone has kept the app, it begins in English.
const speaks = beginIn(navigator.language).catch(() => undefined)
if (!isSecureContext) createApp(PlainHttp).mount('#app')
else if (isClosed()) createApp(ClosedApp).mount('#app')
else start()

async function start(): Promise<void> {
  const isSignedIn = wasSignedIn()
  // A signed-in driver sees a picture of his home page first (`glance/`).
  if (isSignedIn) await nextFrame()
  usePhone(endingInOrder(await thisPhone()))
  if (!isSignedIn) await showLogin()
  const work = loadWork()
  if (isSignedIn) {
    // This reads all secrets at once, while the log opens.
    void phone.secrets.get('USER_KEY')
    modalShowTry('Starting up . . .')
    // The browser needs a moment between two tasks to start the log's worker.
    await nextTask()
    showPages()
  }
  const { startWork } = await work
  await startWork()
  if (import.meta.env.PROD) await keepOnPhone()
}

/** A driver who has to sign in needn't wait for the log. */
async function showLogin(): Promise<void> {
  await speaks
  showPages()
  await resetToPages('home', 'login')
  await nextFrame()
}

/** Opens the log, unless `phoneStorage.ts` has, while the phone reads the rest of the app. */
function loadWork() {
  void databases.open(DATABASE)
  return importWork().catch(askToLoadAgain)
}

/** File by file, as `vite.config.ts` parts them: to run the code of all three at once would hold up taps. */
async function importWork() {
  await import('../location/start.ts')
  await import('../upload/start.ts')
  return import('./work.ts')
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

function showPages(): void {
  const app = createApp(App)
  catchUncaughtErrors(app)
  showKeyboardWithFields()
  watchTyping()
  hearTaps()
  registerPages({ home: () => import('../home/HomePage.vue'), login: async () => ({ default: LoginPage }) })
  app.mount('#app')
}
