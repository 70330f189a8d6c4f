// Who holds the phone: the driver, or an officer who reads his log.
import { watch } from 'vue'
import { roadside } from '../records/log/roadside.ts'
import { configNumber, storeSettings } from './settings.ts'
import { isSignedIn } from './signIn.ts'

/** True from "Use Lock Code" until the driver has entered the code, also if the app is killed and started again meanwhile. */
export const isPhoneLocked = () => isSignedIn() && configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0

/** Any number but 0 locks the phone. An earlier build counted down from this one, by one at each start. */
const LOCKED = 3

/** `code`: the one that the driver has just read. It unlocks the phone even if the carrier has changed the code by then. */
export const lockPhone = (code: string) =>
  storeSettings({ CURRENTLY_IN_INSPECT_MODE: LOCKED, SHOWN_UNLOCK_CODE: code })
export const unlockPhone = () => storeSettings({ CURRENTLY_IN_INSPECT_MODE: 0 })

/** True while an officer has the phone. Meanwhile nobody may change the driver's log, nor answer a question for him. */
export const isWithOfficer = () => roadside.startedRecap || isPhoneLocked()

/** Resolves when no officer has the phone: as a rule at once. */
export const driverHasPhone = (): Promise<void> =>
  new Promise((resolve) => {
    if (isWithOfficer()) watch(isWithOfficer, () => resolve(), { once: true, flush: 'sync' })
    else resolve()
  })
