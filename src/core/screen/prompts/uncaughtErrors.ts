import type { App } from 'vue'
import { phone } from '../../../platform/phone.ts'
import { build } from '../../build.ts'
import { deviceLog } from '../../deviceLog.ts'
import { showToast } from './messages.ts'

/** What the screen's framework reports although nothing is wrong. Any part of a message may hold it. */
const HARMLESS = [
  'Duplicate keys found during update',
  'Maximum recursive updates exceeded',
  'ResizeObserver loop',
]

let isDiagnosing = () => false

/** The server decides whether drivers see the errors: `test` tells what it said last. */
export function showErrorsWhile(test: () => boolean): void {
  isDiagnosing = test
}

/** From now on no error ends the app: each goes to the device log, and the app carries on. */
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

/** An error of the framework's own work: drawing, its handlers, a promise that nobody waited for. */
export function reportException(fault: unknown): void {
  const { message = '', stack = '' } = fault instanceof Error ? fault : { message: String(fault ?? '') }
  const [, line, column] = /:(\d+):(\d+)\)?$/.exec(stack.split('\n')[1] ?? '') ?? []
  report(message, message ? `${message} - ${line ? `${line}/${column}` : ''}` : 'Unknown Error')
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
