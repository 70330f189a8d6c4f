// The truck's two odometers: the dashboard's and the engine's. Written by jobs/, and by `takeTruck` when the driver takes another
// truck. `rawOdometer` is written by engine/ and by the device's check page.
import { record } from '../../core/record.ts'

export type Dashboard = {
  /** The engine's last odometer in km, as received; null before the first. */
  rawOdometer: number | null
  /** What both read at the same moment, in miles. */
  dashBoardOffset: number
  engineOffset: number
  /** If the two differ by more than this, the driver is asked for the dashboard's. */
  localMileDiffDashBoardOffset: number | undefined
}

export const dashboard = record<Dashboard>(() => ({
  rawOdometer: null,
  dashBoardOffset: 0,
  engineOffset: 0,
  localMileDiffDashBoardOffset: undefined,
}))
