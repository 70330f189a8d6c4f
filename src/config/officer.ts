// Who holds the phone: the driver, or an officer who reads his log.
import { watch } from 'vue'
import { roadside } from '../records/log/roadside.ts'
import { configNumber, storeSettings } from './settings.ts'
import { isSignedIn } from './signIn.ts'

/**
 * From "Use Lock Code" until the driver has entered the code, whatever becomes meanwhile of the officer's view or of
 * the app: no page ends it by closing.
 */
export const isPhoneLocked = () => isSignedIn() && configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0

/** `code` is the one that the driver has read. It opens the phone also when the carrier's is another by then. */
export const lockPhone = (code: string) =>
  storeSettings({ CURRENTLY_IN_INSPECT_MODE: 3, SHOWN_UNLOCK_CODE: code })
export const unlockPhone = () => storeSettings({ CURRENTLY_IN_INSPECT_MODE: 0 })

/** Nobody but the driver may change his log, nor answer for him. */
export const isWithOfficer = () => roadside.startedRecap || isPhoneLocked()

/** Resolves when the driver holds his phone; as a rule at once. */
export const driverHasPhone = (): Promise<void> =>
  new Promise((resolve) => {
    if (isWithOfficer()) watch(isWithOfficer, () => resolve(), { once: true, flush: 'sync' })
    else resolve()
  })
