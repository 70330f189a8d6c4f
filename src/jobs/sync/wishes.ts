// What the carrier orders with the job list, and a later folder carries out.
import { signal } from '../../core/signal.ts'
import type { OfficeMessage } from '../../records/carrier/officeMessages.ts'

/** The office signs the driver out. He has `seconds` to refuse. `kind` goes with the sign-out. */
export const logoutWished = signal<{ seconds: number; kind: number }>()

/** The driver has read that he must sign in again. */
export const keyRevoked = signal()
export const WHY_REVOKED =
  'You have signed in on another phone since, or your password was changed. Sign in here to go on with this phone. What you recorded on it is kept.'

/** `when idle`: no log is on its way, neither up nor down. */
export const restartWished = signal<'now' | 'when idle'>()

/** The message holds a command of the carrier's support. */
export const commandCame = signal<OfficeMessage>()

/** A newer version of the app can be installed: the driver is to be asked. */
export const updateReady = signal()

/** The carrier's banners, or word that it has none. */
export const bannersCame = signal()

/** The finished files of the device log are to go up. */
export const diagnosticsWished = signal()

export const logCopyWished = signal()

/** What a partner's app on the phone is to know of the driver. */
export const partnerTextChanged = signal<string>()
