import { convertToEventTime } from '../../core/eldValues.ts'
import { setToMidnightTz } from '../../core/time/clock.ts'
import { convertToEventDate, eventOf, sequenceId } from '../lines/fields.ts'
import { DUTIES_AND_MOVES, entriesOf } from '../load/dutyEntries.ts'
import { accumulatedFrom } from '../load/engineHistory.ts'
import type { EldFileData } from '../load/load.ts'
import { assetOf, type CmvNumbers } from './vehicles.ts'

const MOST = 9999

const withoutDashes = (vin: string) => vin.replaceAll('-', '')

/** Driving of the driver's vehicle that nobody's log explains. */
export function unidentifiedOf(data: EldFileData, { ofUnidentified }: CmvNumbers): string[] {
  const vehicle = withoutDashes(vinOfVehicle(data))
  if (!vehicle) return []
  return data.unidentified
    .filter(({ vin, DRIVEDAY, assetid }) => {
      const manifest = data.manifest[DRIVEDAY]
      return withoutDashes(vin ?? '') === vehicle && (!manifest || manifest.RouteTracktorID === assetid)
    })
    .map(({ startTime, assetid, lat, lon }, place) => {
      const { odometer, engineHours } = accumulatedFrom(data.history, assetid, startTime)
      const isPlaced = Number(lat) && Number(lon)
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
        ofUnidentified(data.route.tractorId),
        0,
      ])
    })
}

/** The last one that the log names. */
function vinOfVehicle(data: EldFileData): string {
  const { entries, firstDay, lastDay, route } = data
  const latest = entriesOf(entries, DUTIES_AND_MOVES, firstDay, lastDay).findLast(({ assetId }) => assetId)
  const { vin } = assetOf(data, latest?.assetId ?? 0)
  return vin && vin !== 'NULL' ? vin : route.driverEnteredVin
}
