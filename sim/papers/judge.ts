/*
 * Compares what a desk has `inspected` and `said` with what the phone and the simulated carrier
 * hold, and returns the differences as sentences. An empty list means that no difference was
 * found. Both exported checks go through the days in `said` and let faultsOfDay compare the
 * fields, one with the app's entries, the other with the carrier's records. The phone is also
 * checked for inspections, the carrier for vehicle records that name an unknown asset.
 */
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import type { DayRecord } from '../carrier/holdings.ts'
import { timeText } from '../weeks/week.ts'
import type { Desk, Field, Said } from './desk.ts'

/** What an officer would read wrongly on the phone at this moment. */
export async function faultsOnPhone({ app, inspected, said }: Desk): Promise<string[]> {
  const { recapOf, summaryOf, entriesOf } = await app.hands()
  // Today comes first and days[4] is the oldest, four days back.
  const days = Array.from({ length: 5 }, (_, back) => dayDelta(todayMidnight(), -back))
  const shown = (await Promise.all(days.map(recapOf))).flatMap(({ Inspections }) => Inspections)
  const entries = days.flatMap((day) => summaryOf(day)?.Inspections ?? [])
  const ofInspections = shown.flatMap(({ inspectionTime, AssetName, parseComment, status }) => {
    const made = inspected.find(({ at }) => at === inspectionTime)
    if (!made) return []
    const { vehicle, defects } = made
    const toRepair = entries.find(({ InspTime }) => InspTime === inspectionTime)?.DefectList?.length
    const read = [AssetName, ...parseComment.split('\n').map((line) => line.trim())].join('; ')
    const wrote = [vehicle, ...(defects.length > 0 ? defects : ['None'])].join('; ')
    if (plain(read) !== plain(wrote))
      return [`inspection of ${timeText(inspectionTime)}: "${read}" in place of "${wrote}"`]
    // Reached only when the texts agree, so an inspection gives one fault at most. Without a
    // matching entry toRepair is undefined, which differs from every count, even 0.
    if (status > 100 && toRepair !== defects.length) return [`${toRepair} of ${defects.length} to repair`]
    return []
  })
  const last = inspected.findLast(({ isStored }) => isStored)
  // An inspection from before days[4] lies outside the days asked for, so its absence is no fault.
  const isGone = last && last.at >= days[4] && !shown.some(({ inspectionTime }) => inspectionTime === last.at)
  const ofDays = [...said].flatMap(([day, words]) => faultsOfDay('phone', day, words, entriesOf(day)))
  return [...ofInspections, ...ofDays, ...(isGone ? [`inspection of ${timeText(last.at)} is gone`] : [])]
}

/** The carrier keeps no colon and no apostrophe. */
const plain = (text: string) => text.replaceAll(/[^\w;/]/g, '')

function faultsOfDay(who: string, day: number, said: Said, read: Partial<Record<Field, unknown>>): string[] {
  return (Object.entries(said) as [Field, string[]][]).flatMap(([field, words]) => {
    // A missing value counts as empty text. A question mark among the words accepts whatever is
    // read.
    const told = read[field] ?? ''
    return words.includes('?') || words.includes(String(told))
      ? []
      : [`${who}: ${field} of ${timeText(day)} is "${told}" in place of "${words}"`]
  })
}

export function faultsAtCarrier({ carrier, driver, said }: Desk): string[] {
  const { assets, drivers, days, received } = carrier.holdings
  // An id of 0, or one that is no number, gives an empty name.
  const nameOf = (id: unknown) =>
    Number(id) ? (assets.find(({ ID }) => ID === Number(id))?.AN ?? `nobody knows ${id}`) : ''
  const ofDays = [...said].flatMap(([day, words]) => {
    const usual: DayRecord = {
      TRACTORID: driver.truck,
      TRAILERID: driver.trailer,
      ROUTETRACKINGID: driver.document,
    }
    // The later spread wins: what the carrier has for the day replaces the driver's usual values.
    const { TRACTORID, TRAILERID, ROUTETRACKINGID, CODRIVERID } = { ...usual, ...days[driver.id]?.[day] }
    return faultsOfDay('carrier', day, words, {
      truck: nameOf(TRACTORID),
      trailer: nameOf(TRAILERID),
      document: String(ROUTETRACKINGID),
      coDriver: drivers.find(({ id }) => id === Number(CODRIVERID))?.name,
    })
  })
  const unknown = (received.vehicleRecords ?? [])
    .flatMap(({ ASSETID, ASSETID2 }) => [nameOf(ASSETID), nameOf(ASSETID2)])
    .filter((name) => name.startsWith('nobody'))
  return [...ofDays, ...unknown]
}
