// The driver tries the link over the device's own access point, and tells what his dashboard shows.

import { convertOdometerToCountry, convertOdometerToMiles } from '../../config/facts/measures.ts'
import { configText } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { forgetModem } from '../devices/nearDevices.ts'
import { turnWifiOn } from '../wifi/deviceNetwork.ts'
import { wifiControl } from '../wifi/wifiControl.ts'
import { tryAccessPoint } from '../wifiTurns.ts'

const { after, every, cancel } = ownTimers()

const CHECK_PAGE = 'checkiosixplugin'

/** The driver has read `dash` on the dashboard of the route's truck while the engine told `engine`, both in miles. */
export const dashboardRead = signal<{ dash: number; engine: number }>()

export const deviceCheck = record(() => ({
  /** The engine has told its revolutions since the page opened. */
  connectedToPlugin: false,
  wifiIsEnabled: true,
  /** As the driver types it, in his own unit; '' while he has typed nothing. */
  dashBoardOffset: '' as number | '',
}))

export type CheckResult = 'searching' | 'not allowed' | 'found'

export function checkResult(): CheckResult {
  if (!isAllowed()) return 'not allowed'
  return deviceCheck.connectedToPlugin && deviceCheck.wifiIsEnabled ? 'found' : 'searching'
}

const isAllowed = () => !configText('MODEM_ADDRESS') || engineLink.okToConnect

/** The engine's odometer as the driver reads it. */
export const lastTruckDistance = () => convertOdometerToCountry(obdData.lastTruckDistance)

/** Begins the check, and returns what ends it. */
export function openDeviceCheck(): () => void {
  Object.assign(deviceCheck, { connectedToPlugin: false, wifiIsEnabled: true, dashBoardOffset: '' })
  obdData.lastTruckRpm = 0
  void saveEldEdits(`Checking Plugin ${formatDate(Date.now(), 'MM/DD/YYYY')}`, { type: AUDIT_NOTE })
  forgetModem()
  every('status', 2 * SECOND, lookAtLink)
  // `openDeviceCheckPage` has switched the Wi-Fi off, and a link over USB wouldn't switch it on again.
  void turnWifiOn()
  const endTrial = tryAccessPoint()

  return () => {
    cancel('status')
    cancel('preset')
    firmware.manualButtonCommInProcess = false
    endTrial()
  }
}

function lookAtLink(): void {
  deviceCheck.connectedToPlugin = obdData.lastTruckRpm !== 0
  const isKnown = dashboard.dashBoardOffset !== 0 && deviceCheck.dashBoardOffset === ''
  if (deviceCheck.connectedToPlugin && isKnown) after('preset', 5 * SECOND, presetOdometer)
  void wifiControl.isWifiEnabled().then((isOn) => {
    deviceCheck.wifiIsEnabled = isOn
  })
}

/**
 * Fills in what the dashboard should show. Example: it showed 1,050 when the engine told 1,000. Now the engine tells
 * 1,200, so the dashboard should show 1,250.
 */
function presetOdometer(): void {
  if (deviceCheck.dashBoardOffset !== '' || obdData.lastTruckDistance <= 0) return
  const { dashBoardOffset, engineOffset } = dashboard
  const miles = obdData.lastTruckDistance + dashBoardOffset - engineOffset
  deviceCheck.dashBoardOffset = convertOdometerToCountry(miles)
}

/** False, and nothing is stored, when the driver has entered no odometer. */
export function saveDashboardOdometer(): boolean {
  const typed = deviceCheck.dashBoardOffset
  if (typed === '' || !(typed > 0)) return false
  dashboardRead.emit({ dash: convertOdometerToMiles(typed), engine: obdData.lastTruckDistance })
  leaveSoon()
  return true
}

/** From now on the dashboard counts as showing what the engine tells. */
export function forgetDashboardOdometer(): void {
  dashboardRead.emit({ dash: 0, engine: 0 })
  deviceCheck.dashBoardOffset = lastTruckDistance()
  showToast('Resetting dashboard odometer', 'long')
  leaveSoon()
}

const leaveSoon = () => after('done', SECOND, () => closePage(CHECK_PAGE))
