import { dashboard } from '../../../records/app/dashboard.ts'
import { engineLink } from '../../../records/engine/engineLink.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import type { DeviceLine } from '../../deviceLine.ts'
import { kindOf } from '../lineKinds.ts'
import { parseLiveLine } from './liveLine.ts'

/**
 * An administrator finds out in which truck a device sits. Nothing is stored, asked for or deleted, as the device may belong to another
 * truck than this tablet. He looks for a device by Bluetooth, so one on a cable isn't meant.
 */
export function inspectTruck({ road }: DeviceLine, texts: string[]): void {
  if (road !== 'Bluetooth LE') return
  for (const text of texts) {
    const live = kindOf(text) === 'live' ? parseLiveLine(text) : 'malformed'
    if (live === 'malformed') continue
    // An engine leaves its VIN out now and then.
    engineLink.adminVin = live.vin || engineLink.adminVin
    if (live.ignition === 0 || live.ignition === 1) obdData.ignitionOn = live.ignition === 1
    dashboard.rawOdometer = live.odometerKm ?? dashboard.rawOdometer
  }
}
