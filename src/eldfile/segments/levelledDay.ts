import { HOUR } from '../../core/text/units.ts'
import { DRIVING, INTERMEDIATE_LOG, ON_DUTY } from '../../records/log/elogRow.ts'
import type { Manifest } from '../../records/route/routeData.ts'
import { byTruck } from '../load/byTruck.ts'
import type { DutyEntry } from '../load/dutyEntries.ts'
import type { MeteredEntry } from './readings.ts'

type Levelled = {
  records: MeteredEntry[]
  /** What they began with; 0 while unknown. */
  odometer: number
  engineHours: number
}

/** More miles from the day's median than anybody drives in a day. */
const IMPLAUSIBLE = 1500

/** A day's entries, each truck's by themselves. The odometers that a driver entered are those of his whole day. */
export function drivesOf(entries: DutyEntry[], manifest: Manifest | undefined): DutyEntry[][] {
  const { start, end } = enteredOdometers(manifest)
  return start || end ? [entries] : byTruck(entries)
}

/** A truck's readings of a day without gaps, and never running back. */
export function levelledDay(entries: MeteredEntry[], manifest: Manifest | undefined): Levelled {
  const plausible = withoutOutliers(entries)
  const odometer = smallest(plausible.map(({ miles }) => miles))
  const engineHours = smallest(plausible.map(({ hours }) => hours))
  const filled = withHours(withoutDrops(plausible, odometer))
  const { start, end } = enteredOdometers(manifest)
  const records = start || end ? asEntered(filled, start, end) : filled
  return { records, odometer: start || odometer, engineHours }
}

const smallest = (readings: number[]) => {
  const known = readings.filter((reading) => reading > 0)
  return known.length > 0 ? Math.min(...known) : 0
}

function withoutOutliers(entries: MeteredEntry[]): MeteredEntry[] {
  const known = entries.map(({ miles }) => miles).filter(Boolean)
  if (known.length <= 2) return entries
  const median = known.toSorted((one, other) => one - other)[Math.floor(known.length / 2)]
  return entries.map((entry) =>
    Math.abs(entry.miles - median) > IMPLAUSIBLE ? { ...entry, miles: 0 } : entry,
  )
}

function withoutDrops(entries: MeteredEntry[], first: number): MeteredEntry[] {
  let running = first
  return entries.map((entry) => {
    running = Math.max(running, entry.miles)
    return { ...entry, miles: running }
  })
}

/** Without any from the engine, the time at the wheel stands in. */
function withHours(entries: MeteredEntry[]): MeteredEntry[] {
  const isKnown = entries.some(({ hours }) => hours > 0)
  let [running, driven] = [0, 0]
  return entries.map((entry, place) => {
    const before = entries[place - 1]
    if (!isKnown && before && [DRIVING, INTERMEDIATE_LOG].includes(before.dutyStatus)) {
      driven += entry.startTime - before.startTime
      running = driven / HOUR
    }
    running = entry.hours || running
    return { ...entry, hours: running }
  })
}

const numberOf = (odometer: number | null | undefined) => Math.trunc(Number(odometer)) || 0

/** Those that the driver entered himself, under the older recorder rule; 0 without one. */
export const enteredOdometers = (manifest: Manifest | undefined) => ({
  start: numberOf(manifest?.StartOdometerAOBRD),
  end: numberOf(manifest?.EndOdometerAOBRD),
})

/** They stand at the first drive and after the last one; nothing else tells a reading. */
function asEntered(entries: MeteredEntry[], start: number, end: number): MeteredEntry[] {
  const first = entries.findIndex(({ dutyStatus }) => dutyStatus === DRIVING)
  const last = entries.findLastIndex(({ dutyStatus }) => dutyStatus === DRIVING)
  const over = last === entries.length - 1 ? 0 : last + 1
  return entries.map((entry, place) => {
    if (place === first) return { ...entry, miles: start }
    if (place >= over && entry.dutyStatus <= ON_DUTY) return { ...entry, miles: end }
    return { ...entry, miles: 0, hours: 0 }
  })
}
