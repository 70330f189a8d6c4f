import type { App } from 'vue'
import { phone } from '../../../platform/phone.ts'
import { build } from '../../build.ts'
import { deviceLog } from '../../deviceLog.ts'
import { showToast } from './messages.ts'

/** Parts of messages that tell the driver nothing. The first two come only while the app is developed. */
const HARMLESS = [
  'Duplicate keys found during update',
  'Maximum recursive updates exceeded',
  'ResizeObserver loop',
]

let isDiagnosing = () => false

/** The server decides whether drivers see errors; `test` returns its last word. */
export function showErrorsWhile(test: () => boolean): void {
  isDiagnosing = test
}

/** From now on an error that no code catches goes to the device log, and the app carries on. */
export function catchUncaughtErrors(app: App): void {
  window.addEventListener('error', ({ message, filename, lineno }) =>
    reportGlobalError(message, filename, lineno),
  )
  window.addEventListener('unhandledrejection', ({ reason }) => reportException(reason))
  app.config.errorHandler = (fault) => {
    console.error(fault)
    reportException(fault)
  }
}

export function reportGlobalError(message: string, file: string, line: number): void {
  deviceLog(message ? `Error: ${message} in ${file} at line ${line}` : 'An error without a message')
  if (message) report(message, `${message} - ${line}`)
}

/** Reports an error from drawing a page, from a tap's handler, or of a promise that no code awaited. */
export function reportException(fault: unknown): void {
  const { message, stack = '' } =
    fault instanceof Error ? fault : { message: String(fault ?? 'Unknown Error') }
  // The second line names the place where it happened, as "at save (log.js:12:7)".
  const [, place = ''] = /^.*\n.*:(\d+:\d+)\)?(?:\n|$)/.exec(stack) ?? []
  report(message, `${message} - ${place.replace(':', '/')}`)
}

function report(message: string, text: string): void {
  if (HARMLESS.some((known) => message.includes(known))) return
  homeToast(text)
  if (build.restartOnError) phone.lifeCycle.reload()
}

function homeToast(message: string): void {
  deviceLog(`ERROR CATCH: ${message}`)
  if (isDiagnosing() && !build.vorlDemo) showToast(message, 'long', 'bottom')
}
