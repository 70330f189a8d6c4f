import { record } from '../../record.ts'
import { translate } from '../../text/translate.ts'
import { ownTimers } from '../../time/timers.ts'
import { showMessage } from './messages.ts'

const { after, cancel } = ownTimers()

/** The overlay that covers the screen while the driver has to wait. There is one: whoever hides it ends it. */
export const busy = record(() => ({ isShown: false, modalMessage: '' }))

const HIDE = 'hide the busy overlay'
const GEO_LOCATING_LIMIT = 15_000

/** The translations know a wording without the dots that say it goes on, and without what follows them. */
const WORDING = /^.+?(?= \. \. \.|$)/s

/** Without a message it shows the one it had. */
export function modalShowTry(message?: string): void {
  if (message !== undefined) busy.modalMessage = message.replace(WORDING, (wording) => translate(wording))
  busy.isShown = true
}

export function modalHideTry(): void {
  // A limit left over from this wait must not cut the next one short.
  cancel(HIDE)
  busy.isShown = false
}

/** Shows a text as it is, for so many milliseconds at most. */
export function modalDisplay(message: string, ms: number): void {
  busy.modalMessage = message
  busy.isShown = true
  after(HIDE, ms, modalHideTry)
}

/** Covers the wait for a position, until `hideGeoLocating` or, after 15 s, a message that none came. */
export function showGeoLocating(message: string): void {
  busy.modalMessage = message
  busy.isShown = true
  after(HIDE, GEO_LOCATING_LIMIT, () => {
    modalHideTry()
    showMessage("We're sorry we were not able to get your location", "Couldn't Get Location", 'Close')
  })
}

export const hideGeoLocating = modalHideTry
