/*
 * Holds what the desk remembers against what the phone shows and what the carrier has, and returns
 * each difference as a line of text, so an empty list means that all is well. The facts of a day
 * go through faultsOfDay for both sides, which accepts any of the words that may stand.
 * disagreements asks for more: phone and carrier must have settled on the same word. The desk
 * itself is only read.
 */
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { timeText } from '../../weeks/week.ts'
import { nameOf, toldAtCarrier } from './atCarrier.ts'
import type { Desk, Field, Said } from './desk.ts'

/** What an officer would read wrongly on the phone at this moment. `hasHeard`: the phone has the office's latest word, and must show it. */
export async function faultsOnPhone(
  { app, inspected, said, overtaken }: Desk,
  hasHeard = false,
): Promise<string[]> {
  const { recapOf, summaryOf, entriesOf } = await app.hands()
  // Today comes first, so days[4] is the oldest day looked at.
  const days = Array.from({ length: 5 }, (_, back) => dayDelta(todayMidnight(), -back))
  const shown = (await Promise.all(days.map(recapOf))).flatMap(({ Inspections }) => Inspections)
  const entries = days.flatMap((day) => summaryOf(day)?.Inspections ?? [])
  const ofInspections = shown.flatMap(({ inspectionTime, AssetName, parseComment, status }) => {
    // Inspections are matched by their time. One that the desk doesn't remember is passed over,
    // since takesOtherPhone empties its list.
    const made = inspected.find(({ at }) => at === inspectionTime)
    if (!made) return []
    const { vehicle, defects } = made
    const toRepair = entries.find(({ InspTime }) => InspTime === inspectionTime)?.DefectList?.length
    // Brings the recap into the form of the line below, such as "Van 3; None" for a trailer in
    // order.
    const read = [AssetName, ...parseComment.split('\n').map((line) => line.trim())].join('; ')
    const wrote = [vehicle, ...(defects.length > 0 ? defects : ['None'])].join('; ')
    if (plain(read) !== plain(wrote))
      return [`inspection of ${timeText(inspectionTime)}: "${read}" in place of "${wrote}"`]
    // A summary without a defect list gives undefined here, which differs even from 0.
    if (status > 100 && toRepair !== defects.length) return [`${toRepair} of ${defects.length} to repair`]
    return []
  })
  // Only an inspection that the app has confirmed must be there, and only while it lies within the
  // five days read above.
  const last = inspected.findLast(({ isStored }) => isStored)
  const isGone = last && last.at >= days[4] && !shown.some(({ inspectionTime }) => inspectionTime === last.at)
  // Once the phone has heard the office, overtaken words no longer excuse it. With "BOL 3" said
  // and "BOL 2" overtaken, "BOL 2" passes before that and is a fault afterwards.
  const ofDays = [...said].flatMap(([day, words]) =>
    faultsOfDay('phone', day, words, entriesOf(day), hasHeard ? {} : overtaken.get(day)),
  )
  return [...ofInspections, ...ofDays, ...(isGone ? [`inspection of ${timeText(last.at)} is gone`] : [])]
}

/** The carrier keeps no colon and no apostrophe. */
const plain = (text: string) => text.replaceAll(/[^\w;/]/g, '')

type Read = Partial<Record<Field, unknown>>

function faultsOfDay(who: string, day: number, said: Said, read: Read, overtaken: Said = {}): string[] {
  return (Object.entries(said) as [Field, string[]][]).flatMap(([field, last]) => {
    // A fact that is missing reads as '', so it passes only where '' is among the words.
    const told = read[field] ?? ''
    // "?" stands for a word that the desk doesn't know: then the phone may show anything.
    const words = [...last, ...(overtaken[field] ?? [])]
    return words.includes('?') || words.includes(String(told))
      ? []
      : [`${who}: ${field} of ${timeText(day)} is "${told}" in place of "${words}"`]
  })
}

export function faultsAtCarrier(desk: Desk): string[] {
  const { carrier, said } = desk
  const ofDays = [...said].flatMap(([day, words]) =>
    faultsOfDay('carrier', day, words, toldAtCarrier(desk, day)),
  )
  // nameOf gives '' for a record without a vehicle and a text beginning with "nobody" for an id
  // that isn't among the carrier's assets. Only the latter is a fault.
  const unknown = (carrier.holdings.received.vehicleRecords ?? [])
    .flatMap(({ ASSETID, ASSETID2 }) => [nameOf(carrier, ASSETID), nameOf(carrier, ASSETID2)])
    .filter((name) => name.startsWith('nobody'))
  return [...ofDays, ...unknown]
}

/** Where several words may stand, phone and carrier must have the same one. */
export async function disagreements(desk: Desk): Promise<string[]> {
  const { entriesOf } = await desk.app.hands()
  return [...desk.said].flatMap(([day, words]) => {
    const [phone, carrier]: Read[] = [entriesOf(day), toldAtCarrier(desk, day)]
    // Only facts that the desk has words on are compared.
    return (Object.keys(words) as Field[])
      .filter((field) => String(phone[field] ?? '') !== String(carrier[field] ?? ''))
      .map(
        (field) =>
          `${field} of ${timeText(day)}: ${phone[field]} on the phone, ${carrier[field]} at the carrier`,
      )
  })
}
