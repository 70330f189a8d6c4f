import { convertToEventTime } from '../../core/eldValues.ts'
import { setToMidnightTz } from '../../core/time/clock.ts'
import type { UnassignedDrive } from '../../records/log/unassignedDriving.ts'
import { convertToEventDate, eventOf, sequenceId } from '../lines/fields.ts'
import { accumulatedFrom } from '../load/engineHistory.ts'
import type { EldFileData } from '../load/load.ts'
import { type Cmv, cmvNumber } from './vehicles.ts'

const MOST = 9999

const withoutDashes = (vin: string) => vin.replaceAll('-', '')

/** Driving of the driver's trucks that stands in nobody's log. */
export function unidentifiedOf(data: EldFileData, cmvs: Cmv[]): string[] {
  const vins = [...cmvs.map(({ vin }) => vin), data.route.driverEnteredVin].filter(Boolean).map(withoutDashes)
  return data.unidentified
    .filter((drive) => vins.includes(withoutDashes(drive.vin)) && isOfDaysTruck(data, drive))
    .map(({ startTime, assetid, lat, lon }, place) => {
      const { odometer, engineHours } = accumulatedFrom(data.history, assetid, startTime)
      const isPlaced = Number(lat) && Number(lon)
      // The law's fields in their order. 1, 1, 1, 3: an active record, made by the device, of a duty change to driving. "E": the
      // position is unknown. The last 1 is the distance since the last position, and 0 is no malfunction.
      return eventOf([
        sequenceId(place + 1),
        1,
        1,
        1,
        3,
        convertToEventDate(setToMidnightTz(startTime)),
        convertToEventTime(startTime),
        odometer <= MOST ? Math.round(odometer) : 0,
        engineHours <= MOST ? engineHours.toFixed(1) : 0,
        isPlaced ? lat : 'E',
        isPlaced ? lon : 'E',
        1,
        cmvNumber(cmvs, assetid),
        0,
      ])
    })
}

/** Whether the driver had this truck on that day: he declared it, or his log names it. If he declared none, any truck counts. */
function isOfDaysTruck({ manifest, entries }: EldFileData, { DRIVEDAY, assetid }: UnassignedDrive): boolean {
  const declared = manifest[DRIVEDAY]?.RouteTracktorID ?? assetid
  return (
    declared === assetid || entries.some((entry) => entry.logDate === DRIVEDAY && entry.assetid === assetid)
  )
}
