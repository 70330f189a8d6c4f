import { notBuilt } from '../../core/notBuilt.ts'

/** What the dashboard of this truck shows, in whole miles, when its engine tells `odometer`. */
export function odometerToDash(odometer: number, _assetID: number): number {
  notBuilt('odometerToDash')
  return odometer
}

export function dashToOdometer(odometer: number, _assetID: number): number {
  notBuilt('dashToOdometer')
  return odometer
}
