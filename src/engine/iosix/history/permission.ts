// A device's history is booked on the route's truck, so it is fetched only from the device that sits in it.
import { getAssetIDFromFob } from '../../../config/lookups/assets.ts'
import { configText } from '../../../config/settings.ts'
import { record } from '../../../core/record.ts'
import { SECOND } from '../../../core/text/units.ts'
import { validateVin } from '../../../core/text/validation.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { tabletPair } from '../../../records/engine/tabletPair.ts'
import { routeData } from '../../../records/route/routeData.ts'

/** The device that was last seen to drive along with the phone, and the route's truck of that time. */
const rode = record(() => ({ lastPluginHistory: '', lastRouteTractorIDHistory: 0 }))

export const isRouteTrucksFob = (id: string) =>
  routeData.routeTractorID !== 0 && getAssetIDFromFob(id.replaceAll(':', '')) === routeData.routeTractorID

export function mayPullHistory(): boolean {
  const ridesAlong = noteRide()
  return ridesAlong || tabletPair.assetID !== 0 || hasItsFob() || hasItsVin()
}

/** For trucks whose engine tells no VIN. */
function noteRide(): boolean {
  const { routeTractorID } = routeData
  const device = configText('MODEM_ADDRESS') || configText('MODEM_SN')
  if (routeTractorID !== 0 && obdData.lastTruckSpeed > 37) {
    Object.assign(rode, { lastPluginHistory: device, lastRouteTractorIDHistory: routeTractorID })
    return true
  }
  return (
    device !== '' && rode.lastPluginHistory === device && rode.lastRouteTractorIDHistory === routeTractorID
  )
}

const hasLasted = (connectTime: number) => Date.now() - connectTime > 30 * SECOND

/** An iPhone knows the fob by the serial number only: its address for a device is no fob of any truck. */
function hasItsFob(): boolean {
  const overBluetooth = hasLasted(engineLink.bleConnectTime)
  if (overBluetooth && isRouteTrucksFob(configText('MODEM_ADDRESS'))) return true
  return (overBluetooth || hasLasted(engineLink.wifiConnectTime)) && isRouteTrucksFob(configText('MODEM_SN'))
}

function hasItsVin(): boolean {
  const { lastVIN } = obdData
  const isEntered = lastVIN === routeData.driverEnteredVin.replace('-', '')
  return routeData.routeTractorID !== 0 && isEntered && !lastVIN.includes('-') && validateVin(lastVIN)
}
