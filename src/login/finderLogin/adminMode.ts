// The login page turns into that of an administrator, who pairs trucks.

import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { loadTabletPair } from '../../link_wifi_ble/pairing/pairingFile.ts'
import { appState } from '../../records/app/appState.ts'

const { after, cancel } = ownTimers()

const LONG_PRESS = 'long press'

/** A finger rests on the logo for as long as no other way leads here by chance. */
export function pressLogo(): void {
  after(LONG_PRESS, 3 * SECOND, () => {
    appState.adminMode = true
  })
}

export const releaseLogo = () => cancel(LONG_PRESS)

/** The pairing is the file's again, without what the administrator's login has brought. */
export function exitAdminLogin(): void {
  appState.adminMode = false
  void loadTabletPair()
}
