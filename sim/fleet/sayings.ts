// What driver and office have added to the log beside its duties. In the end, phone and carrier must have all of it.
import { SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import type { Duty, ElogRow } from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { isDuty } from '../weeks/audit.ts'
import type { Hands } from '../weeks/papers/entries.ts'
import { note, timeText } from '../weeks/week.ts'
import type { Fault, LogEntry, Phone, Saying, Trucker } from './fleet.ts'

const toldByPhone = (row: ElogRow): LogEntry => ({
  ...row,
  authority: row.authority ?? '',
  city: row.city ?? '',
  odometer: Number(row.odometer),
  assetid: Number(row.assetid),
})

const toldByCarrier = (row: LogRow): LogEntry => ({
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
  ({ starttime, endtime }: LogEntry) =>
    starttime <= at && at < endtime

export const dutyAt = (rows: LogEntry[], at: number) => rows.filter(isDuty).find(lastsAt(at))

export const toldOfDay = async ({ app }: Trucker, at: number) =>
  (await app.readDay(dayDelta(at, 0))).map(toldByPhone)

export const heldBy = ({ carrier, driver }: Trucker) => carrier.holdings.logs[driver.id].map(toldByCarrier)

/** The driver opens a day's log and enters something. It counts only if his phone then has it, which is the answer. */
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

/** Notes what the driver has entered, if his phone has it. */
export async function hasSaid(trucker: Trucker, saying: Saying): Promise<boolean> {
  const { app, phone } = trucker
  if (app.life.isDead()) return false
  const rows = await toldOfDay(trucker, saying.at)
  if (!saying.isIn(rows)) return false
  note(trucker, `sees that his phone has the ${saying.kind}`)
  trucker.sayings.push({ duty: dutyAt(rows, saying.at)?.status as Duty, phone, ...saying })
  return true
}

/** The driver or the office has said something else of that time: what was said of it before no longer counts. */
export function takesBack(trucker: Trucker, from: number, until: number, kinds?: string[]): void {
  const isMeant = ({ at, until: end = at + 1, kind }: Saying) =>
    from < end && at < until && (kinds?.includes(kind) ?? true)
  trucker.sayings = trucker.sayings.filter((saying) => !isMeant(saying))
}

/** The office has changed the duty of that time. What was added there belongs to the new duty, unless it goes with the old one. */
export function standsUnder(trucker: Trucker, from: number, until: number, duty: Duty): void {
  trucker.sayings = trucker.sayings.flatMap((saying) => {
    if (saying.at < from || until <= saying.at || saying.duty === undefined) return [saying]
    return saying.isOfDuty && duty !== saying.duty ? [] : [{ ...saying, duty }]
  })
}

/** The phone is lost: what the carrier hasn't heard from it is gone. */
export function isLostWith(trucker: Trucker, phone: Phone): void {
  const held = heldBy(trucker)
  trucker.sayings = trucker.sayings.filter((saying) => saying.phone !== phone || saying.isIn(held))
}

export async function faultsOfSayings(trucker: Trucker, since: number): Promise<Fault[]> {
  const held = heldBy(trucker)
  const rows = (await trucker.app.readDay(since, { lastDay: todayMidnight() })).map(toldByPhone)
  const faults: Fault[] = []
  for (const { kind, at, duty, isIn } of trucker.sayings.filter((saying) => saying.at >= since)) {
    // Another phone's duty has taken the place of that one. Whether it may, the diary tells.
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

/** The slot that tells where a duty began. A phone names places by itself, so this isn't compared. */
const PLACE_NAMED = 8
const claimsIn = (authority: string) =>
  authority
    .split('|')
    .flatMap((slot, place) => (place === PLACE_NAMED || slot === '0' || !slot ? [] : `${place} ${slot}`))
    .join()

export const besideDuties = (rows: LogEntry[]) =>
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
