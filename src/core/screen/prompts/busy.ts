import { record } from '../../record.ts'
import { translate } from '../../text/translate.ts'
import { ownTimers } from '../../time/timers.ts'
import { showMessage } from './messages.ts'

const { after, cancel } = ownTimers()

/** The overlay that covers the screen while the driver has to wait. There is only one: hiding it ends every wait. */
export const busy = record(() => ({ isShown: false, modalMessage: '' }))

const HIDE = 'hide the busy overlay'
const GEO_LOCATING_LIMIT = 15_000

/** Shows the overlay. Without a message it keeps its last one. */
export function modalShowTry(message?: string): void {
  if (message !== undefined) busy.modalMessage = translate(message)
  busy.isShown = true
}

export function modalHideTry(): void {
  // Otherwise this wait's time limit would hide the next one's overlay.
  cancel(HIDE)
  busy.isShown = false
}

/** Shows the overlay while `work` is being done. */
export function covered<Result>(message: string, work: () => Promise<Result>): Promise<Result> {
  modalShowTry(message)
  return work().finally(modalHideTry)
}

/** Shows the overlay for `ms` at most. */
export function modalDisplay(message: string, ms: number): void {
  modalShowTry(message)
  after(HIDE, ms, modalHideTry)
}

/** Shows the overlay while the app waits for a position. After 15 s without `hideGeoLocating` the driver is told that none came. */
export function showGeoLocating(message: string): void {
  modalShowTry(message)
  after(HIDE, GEO_LOCATING_LIMIT, () => {
    modalHideTry()
    showMessage("We're sorry we were not able to get your location", "Couldn't Get Location", 'Close')
  })
}

export const hideGeoLocating = modalHideTry
