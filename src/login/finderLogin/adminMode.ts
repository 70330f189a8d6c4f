// A long press on the logo turns the login page into the administrator's, who pairs tablets with trucks.

import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { loadTabletPair } from '../../link_wifi_ble/pairing/pairingFile.ts'
import { appState } from '../../records/app/appState.ts'

const { after, cancel } = ownTimers()

const LONG_PRESS = 'long press'

/** Three seconds: nobody presses that long by chance. */
export function pressLogo(): void {
  after(LONG_PRESS, 3 * SECOND, () => {
    appState.adminMode = true
  })
}

export const releaseLogo = () => cancel(LONG_PRESS)

/** Reads the pairing from its file again, as the administrator's login has changed it in memory. */
export function exitAdminLogin(): void {
  appState.adminMode = false
  void loadTabletPair()
}
