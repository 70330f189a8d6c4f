// What has been said of a log beside its duties. It stands in the end, on phone and carrier.
import { SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import type { Duty, ElogRow } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { isDuty } from '../weeks/audit.ts'
import type { Hands } from '../weeks/papers/entries.ts'
import { note, timeText } from '../weeks/week.ts'
import type { Fault, Phone, Saying, Told, Trucker } from './fleet.ts'

const toldByPhone = (row: ElogRow): Told => ({
  ...row,
  authority: row.authority ?? '',
  city: row.city ?? '',
  odometer: Number(row.odometer),
  assetid: Number(row.assetid),
})

const toldByCarrier = (row: LogRow): Told => ({
  status: row.DUTYSTATUS,
  starttime: row.STARTTIME,
  endtime: row.ENDTIME,
  reason: String(row.REASON),
  city: String(row.CITY),
  authority: String(row.AUTHORITY),
  odometer: Number(row.ODOMETER),
  assetid: Number(row.ASSETID),
})

export const lastsAt =
  (at: number) =>
  ({ starttime, endtime }: Told) =>
    starttime <= at && at < endtime

export const dutyAt = (rows: Told[], at: number) => rows.filter(isDuty).find(lastsAt(at))

export const toldOfDay = async ({ app }: Trucker, at: number) =>
  (await app.readDay(dayDelta(at, 0))).map(toldByPhone)

export const heldBy = ({ carrier, driver }: Trucker) => carrier.holdings.logs[driver.id].map(toldByCarrier)

/** He opens that day's log and says something there. It counts once his phone has it: answers whether it does. */
export async function says(
  trucker: Trucker,
  saying: Saying,
  act: (hands: Hands) => Promise<unknown>,
): Promise<boolean> {
  const { time } = trucker
  const { kind, at } = saying
  const hands = await trucker.app.hands()
  void hands.setCurrentLogDate(dayDelta(at, 0))
  await time.passes(10 * SECOND)
  note(trucker, `enters ${kind} for ${timeText(at)}`)
  let isStored = false
  void act(hands).then(async () => {
    isStored = await hasSaid(trucker, saying)
  })
  await time.passes(10 * SECOND)
  return isStored
}

/** It counts if his phone has it. */
export async function hasSaid(trucker: Trucker, saying: Saying): Promise<boolean> {
  const { app, phone } = trucker
  if (app.life.isDead()) return false
  const rows = await toldOfDay(trucker, saying.at)
  if (!saying.isIn(rows)) return false
  note(trucker, `sees that his phone has the ${saying.kind}`)
  trucker.sayings.push({ duty: dutyAt(rows, saying.at)?.status as Duty, phone, ...saying })
  return true
}

/** Another word takes the place of whatever was said of that time. */
export function takesBack(trucker: Trucker, from: number, until: number, kinds?: string[]): void {
  const isMeant = ({ at, until: end = at + 1, kind }: Saying) =>
    from < end && at < until && (kinds?.includes(kind) ?? true)
  trucker.sayings = trucker.sayings.filter((saying) => !isMeant(saying))
}

/** What was said of that time stands under the office's duty, but for what belongs to the one before. */
export function standsUnder(trucker: Trucker, from: number, until: number, duty: Duty): void {
  trucker.sayings = trucker.sayings.flatMap((saying) => {
    if (saying.at < from || until <= saying.at || saying.duty === undefined) return [saying]
    return saying.isOfDuty && duty !== saying.duty ? [] : [{ ...saying, duty }]
  })
}

/** What the carrier hasn't heard of it is gone with the phone. */
export function isLostWith(trucker: Trucker, phone: Phone): void {
  const held = heldBy(trucker)
  trucker.sayings = trucker.sayings.filter((saying) => saying.phone !== phone || saying.isIn(held))
}

export async function faultsOfSayings(trucker: Trucker, since: number): Promise<Fault[]> {
  const held = heldBy(trucker)
  const rows = (await trucker.app.readDay(since, { lastDay: todayMidnight() })).map(toldByPhone)
  const faults: Fault[] = []
  for (const { kind, at, duty, isIn } of trucker.sayings.filter((saying) => saying.at >= since)) {
    // Another phone's duty has taken the place of that one: the diary says whether it may.
    if (duty !== undefined && dutyAt(rows, at)?.status !== duty) continue
    const missing = [!isIn(rows) && 'phone', !isIn(held) && 'carrier'].filter(Boolean)
    if (missing.length === 0) continue
    faults.push({
      kind: `${kind} lost`,
      text: `${trucker.name} at ${timeText(at)}, on ${missing.join(' and ')}`,
    })
  }
  return faults
}

/** A phone names places by itself. */
const PLACE_NAMED = 8
const claimsIn = (authority: string) =>
  authority
    .split('|')
    .flatMap((slot, place) => (place === PLACE_NAMED || slot === '0' || !slot ? [] : `${place} ${slot}`))
    .join()

/** What stands beside the duties, row by row. */
export const besideDuties = (rows: Told[]) =>
  rows
    .map(({ status, starttime, reason, authority, odometer, assetid }) =>
      [
        status,
        timeText(starttime),
        reason === '0' ? '' : reason.trim(),
        claimsIn(authority),
        odometer,
        assetid,
      ].join('; '),
    )
    .sort()
