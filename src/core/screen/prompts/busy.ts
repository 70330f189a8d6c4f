import { record } from '../../record.ts'
import { translate } from '../../text/translate.ts'
import { ownTimers } from '../../time/timers.ts'
import { showMessage } from './messages.ts'

const { after, cancel } = ownTimers()

/** The overlay that covers the screen while the driver has to wait. There is one: whoever hides it ends it. */
export const busy = record(() => ({ isShown: false, modalMessage: '' }))

const HIDE = 'hide the busy overlay'
const GEO_LOCATING_LIMIT = 15_000

/** Without a message it shows the one it had. */
export function modalShowTry(message?: string): void {
  if (message !== undefined) busy.modalMessage = translate(message)
  busy.isShown = true
}

export function modalHideTry(): void {
  // A limit left over from this wait must not cut the next one short.
  cancel(HIDE)
  busy.isShown = false
}

/** For so many milliseconds at most. */
export function modalDisplay(message: string, ms: number): void {
  modalShowTry(message)
  after(HIDE, ms, modalHideTry)
}

/** Covers the wait for a position, until `hideGeoLocating` or, after 15 s, a message that none came. */
export function showGeoLocating(message: string): void {
  modalShowTry(message)
  after(HIDE, GEO_LOCATING_LIMIT, () => {
    modalHideTry()
    showMessage("We're sorry we were not able to get your location", "Couldn't Get Location", 'Close')
  })
}

export const hideGeoLocating = modalHideTry
