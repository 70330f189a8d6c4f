// The truck's two odometers. Written by jobs/, and by `takeTruck` for another truck; the raw one by
// engine/ and the device's check page.
import { record } from '../../core/record.ts'

export type Dashboard = {
  /** The engine's last odometer in km, as received; null before the first. */
  rawOdometer: number | null
  /** The dashboard's and the engine's reading of the same moment, in miles. */
  dashBoardOffset: number
  engineOffset: number
  /** How far the two may drift apart before the driver is asked. */
  localMileDiffDashBoardOffset: number | undefined
}

export const dashboard = record<Dashboard>(() => ({
  rawOdometer: null,
  dashBoardOffset: 0,
  engineOffset: 0,
  localMileDiffDashBoardOffset: undefined,
}))
