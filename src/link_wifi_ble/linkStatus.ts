import { getCurrentEngineConnection, NO_DEVICE } from '../config/facts/engineDevice.ts'
import { companyHasFobs } from '../config/lookups/assets.ts'
import { configNumber, configText } from '../config/settings.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { timeSince } from '../core/time/timeSince.ts'
import { text } from '../i18n/text.ts'
import { appState } from '../records/app/appState.ts'
import { engineHeard, hearing } from '../records/engine/engineHeard.ts'
import { routeData } from '../records/route/routeData.ts'
import { isOfRouteTruck, listedDevice } from './devices/fobCheck.ts'
import { serialOf } from './devices/names.ts'
import { iosixNear } from './devices/nearDevices.ts'
import { hasChooser, isUpdateStarting } from './linkState.ts'

export const NOT_IN_RANGE = 0
export const IN_RANGE = 1
export const CONNECTED = 2

export function deviceReach(): 0 | 1 | 2 {
  if (getCurrentEngineConnection() !== NO_DEVICE && engineHeard() === 'talks') return CONNECTED
  const isInRange = iosixNear().some(({ serial }) => !companyHasFobs() || isOfRouteTruck(serial))
  return isInRange ? IN_RANGE : NOT_IN_RANGE
}

const PULSE_FIRMWARE = 109

/** Whether the log page's header shows the link. */
export const usePulse = () =>
  configNumber('LAST_FW_VER') === PULSE_FIRMWARE && configNumber('USE_PULSE_V1') !== 0

export type Shown =
  'updating' | 'buffering' | 'connected' | 'coDriver' | 'connecting' | 'waiting' | 'inRange' | 'down'

/** What the screens show of the link. A short silence changes nothing there. */
export function shownLink(now: number): Shown {
  if (isUpdateStarting() && configNumber('USE_BLE_FW_UPDATE') === 1) return 'updating'
  const silence = timeSince(hearing.spokeAt, now)
  if (silence <= configNumber('PLUGIN_DISPLAY_TIMEOUT'))
    return silence > 30 * SECOND ? 'buffering' : 'connected'
  if (routeData.coDriverNotDriving) return 'coDriver'
  if (engineHeard() === 'open') return 'connecting'
  // A browser finds a device only through its chooser, never by waiting.
  if (timeSince(appState.appStartTime, now) < MINUTE && !hasChooser()) return 'waiting'
  return deviceReach() === IN_RANGE ? 'inRange' : 'down'
}

export function aboutDevice(): { text: string; strRange: string; aboutPluginColor: string } {
  const device = listedDevice() ? text('Paired to {0}', listedDevice()) : serialOf(configText('MODEM_SN'))
  const ranges = {
    [NOT_IN_RANGE]: { strRange: `${device ? ' -' : ''} ${text('Not in range')}`, aboutPluginColor: 'red' },
    [IN_RANGE]: {
      strRange: routeData.coDriverNotDriving ? '' : ` - ${text('In Range')}`,
      aboutPluginColor: 'black',
    },
    [CONNECTED]: { strRange: ` - ${text('Connected')}`, aboutPluginColor: 'green' },
  }
  return { text: device, ...ranges[deviceReach()] }
}
