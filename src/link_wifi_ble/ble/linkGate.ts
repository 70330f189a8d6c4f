import { getLoginStatus } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { getLanguageStr } from '../../i18n/language.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isBleBarred } from '../linkState.ts'

/** Nobody is signed in, the truck has stood for long, and the device's stored records are fetched. */
export const isLeftAlone = () =>
  !getLoginStatus() && motion.elapsedStationaryTime > tabletPair.connectLoggedOut && engineLink.bufferUpdated

/**
 * Only the phone of the driver at the wheel links to the device. With nobody signed in, a truck's own tablet does so for a
 * while (`connectLoggedOut`).
 */
export function isBleAllowed(): boolean {
  if (isLeftAlone() || isBleBarred()) return false
  if (appState.adminMode) return true
  return !routeData.coDriverNotDriving && (getLoginStatus() || tabletPair.connectLoggedOut !== 0)
}

const notice = record<{ open?: RaisedPrompt }>(() => ({}))

/** While Bluetooth is off, a notice to the driver stands. A phone that doesn't answer within a second counts as on. */
export async function checkBluetoothIsOn(): Promise<boolean> {
  if (!phone.bluetoothLe) return false
  const isOn = await Promise.race([phone.bluetoothLe.isEnabled(), wait(SECOND).then(() => true)])
  if (isOn) notice.open?.withdraw()
  else if (!notice.open) void tellBluetoothIsOff()
  return isOn
}

async function tellBluetoothIsOff(): Promise<void> {
  notice.open = raisePrompt({ title: getLanguageStr('BlueToothMustBeEnabled'), buttons: ['Continue'] })
  await notice.open.answer
  notice.open = undefined
}
