import { HOUR } from '../../core/text/units.ts'
import { drivenDay } from '../../elog/day/drivenDay.ts'
import { DRIVING, INTERMEDIATE_LOG } from '../../records/log/elogRow.ts'
import type { Manifest } from '../../records/route/routeData.ts'
import { DUTIES_AND_MOVES, type DutyEntry, entriesOf } from '../load/dutyEntries.ts'
import type { EldFileData } from '../load/load.ts'

/** `elapsedHours`: how long the engine had run since its first reading of the day. */
export type DrivenEntry = DutyEntry & { driven: number; elapsedHours: number }

/** The entries of a log day, truck by truck. The last truck also has the end of the day. */
export function trucksOfDay({ entries, ends, manifest }: EldFileData, day: number) {
  const own = entriesOf(entries, [...DUTIES_AND_MOVES, INTERMEDIATE_LOG], day)
  const entered = enteredOdometers(manifest[day])
  return drivenDay(day, own, ends.get(day), entered).map(({ rows, end }) => {
    const first = rows.find(({ engineHours }) => engineHours > 0)?.engineHours
    const filled = withoutGaps(end ? [...rows, end] : rows, first)
    // If the driver has entered the day's odometers, only entries after his last drive have miles. The others get no engine hours, either.
    const read = entered
      ? filled.map((entry) => (entry.driven ? entry : { ...entry, elapsedHours: 0 }))
      : filled
    return { entries: read.slice(0, rows.length), end: end && read[rows.length] }
  })
}

const numberOf = (odometer: number | null | undefined) => Math.trunc(Number(odometer)) || 0

/** The odometers that the driver has entered himself, as he may with an AOBRD. */
function enteredOdometers(manifest: Manifest | undefined) {
  const start = numberOf(manifest?.StartOdometerAOBRD)
  const end = numberOf(manifest?.EndOdometerAOBRD)
  return start || end ? { start, end } : undefined
}

/**
 * Fills an unknown odometer, or unknown engine hours, with those of the entry before. `first`: the day's first engine hours. Without them,
 * the time at the wheel counts: the hours of the day's end may be last week's.
 */
function withoutGaps(entries: (DutyEntry & { driven: number })[], first = 0): DrivenEntry[] {
  let [odometer, engineHours, atWheel] = [0, 0, 0]
  return entries.map((entry, place) => {
    const before = entries[place - 1]
    if (before && [DRIVING, INTERMEDIATE_LOG].includes(before.status))
      atWheel += entry.startTime - before.startTime
    odometer = entry.odometer || odometer
    engineHours = entry.engineHours || engineHours
    const elapsedHours = first ? Math.max(0, engineHours - first) : atWheel / HOUR
    return { ...entry, odometer, engineHours, elapsedHours }
  })
}
