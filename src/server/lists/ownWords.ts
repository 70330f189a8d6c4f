// What the driver has said of days that are over, and his carrier may not have heard. What waits goes up whole, so each row counts
// only with what both had of the day before: else it would take back what the office, or he himself on another phone, has said since.

import { addAgreed, agreeIfNew, readAgreedFrom, type Shared } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { agreedSince } from '../../core/changes.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { agreedSummaries, type DaySummary, DECLARED, type Declared } from '../../records/log/eldSummaryObj.ts'
import { papersOf, routeSaves } from '../../records/route/routeSaves.ts'

export type Words = { day: number; copy: Partial<Declared> }

export const wordsOn = ({ RouteDay }: DaySummary, words: Words[]) =>
  words.filter(({ day }) => day === RouteDay).map(({ copy }) => copy)

/** Before they are sent, or nothing is: the carrier may hear them, its answer be lost, and the app be killed. */
export const noteSent = async (words: Words[]): Promise<boolean> =>
  (await db.transact(words.flatMap(({ day, copy }) => addAgreed('word', day, copy)))).ok

/** For the transaction in which the driver's word on a past day begins to wait: the next run knows no summary that he changed. */
export function agreeFirst(day: number): Statement[] {
  const agreed = agreedSummaries.agreedDays.find(({ RouteDay }) => RouteDay === day)
  return agreed ? [agreeIfNew('day', day, declaredIn(agreed), getPeopleID())] : []
}

/** He has worked on another phone since. What the carrier says otherwise of these days, he has said later. */
export const leaveWaitingWords = (driver: number) =>
  db.write("UPDATE agreed SET what = 'left' WHERE what = 'day' AND peopleid = ?", [driver])

const waiting = { words: async (_: DaySummary[]): Promise<Words[]> => [] }

/** Whoever keeps what waits of past days tells it, given their summaries. */
export function tellsWaitingWords(words: typeof waiting.words): void {
  waiting.words = words
}

/** Not what the carrier didn't take while the driver was signed in last: it may never take it. */
const OWN_NEWS = `SELECT 1 FROM assetlog WHERE peopleid = ?1 AND waived IS NULL
  UNION ALL SELECT 1 FROM routedetails
  UNION ALL SELECT 1 FROM manifestupdate WHERE peopleid = ?1 LIMIT 1`

/** Each tells of its own day, too. */
const ROUTES =
  "SELECT json_extract(routedata, '$.RouteDate') AS day FROM routedetails WHERE json_valid(routedata)"

/** Nothing is on its way any more. */
const FORGET_WORDS = `DELETE FROM agreed WHERE peopleid = ?1 AND what IN ('word', 'day', 'left') AND NOT EXISTS (${OWN_NEWS})`

const AGREE_ANEW = `UPDATE agreed SET what = 'day', copy = ?3 WHERE peopleid = ?1 AND what IN ('day', 'left') AND day = ?2`

export type OwnWords = {
  /** Something is on its way to the carrier. */
  isWaiting: boolean
  /** It tells of that day. */
  isWaitingOf: (day: DaySummary) => boolean
  /** What the carrier may know since they last agreed. The last word comes first. */
  sent: Words[]
  /** As both had the days of which something waits. */
  agreed: Words[]
  /** Those of them that waited here while the driver worked on another phone. */
  left: Words[]
  /** What waits. */
  said: Words[]
}

/** What the driver has said of past days, and the carrier may not have heard. */
export async function ownWords(driver: number, told: DaySummary[]): Promise<OwnWords> {
  const copiesOf = async (what: Shared) => {
    const read = await readAgreedFrom<Words['copy']>(what, driver, 0, Number.MAX_SAFE_INTEGER)
    return read.ok ? read.value : []
  }
  // Before anything is read: it may be stored, and even sent, meanwhile.
  const owed = Object.keys(routeSaves.owed)
  const [sent, agreed, left] = await Promise.all([copiesOf('word'), copiesOf('day'), copiesOf('left')])
  const said = await waiting.words(told)
  const isWaiting = owed.length > 0 || (await db.read(OWN_NEWS, [driver])).length > 0
  const days = [...said, ...(await db.read<{ day: number }>(ROUTES))].map(({ day }) => day)
  // An inspection tells today's vehicle, too.
  const isWaitingOf = ({ RouteDay }: DaySummary) =>
    RouteDay >= todayMidnight() ? isWaiting : days.includes(RouteDay) || owed.includes(papersOf(RouteDay))
  return { isWaiting, isWaitingOf, sent: sent.reverse(), agreed: [...left, ...agreed], left, said }
}

/** As both had the day last; undefined where nobody knows. */
export function agreedOn(theirs: DaySummary, own: OwnWords): DaySummary | undefined {
  const known = agreedSummaries.agreedDays.find(({ RouteDay }) => RouteDay === theirs.RouteDay)
  const copies = [known, ...wordsOn(theirs, own.agreed)].filter(Boolean)
  const agreed = copies.length > 0 ? Object.assign({}, ...copies) : undefined
  return agreed && own.isWaitingOf(theirs) ? agreedSince(agreed, theirs, wordsOn(theirs, own.sent)) : agreed
}

/** For the next answer. */
export async function agreeAnew(driver: number, told: DaySummary[], own: OwnWords): Promise<void> {
  const { isWaiting, sent, agreed } = own
  if (agreed.length === 0 && (isWaiting || sent.length === 0)) return
  await db.transact([
    ...(isWaiting ? [] : [{ sql: FORGET_WORDS, values: [driver] }]),
    ...told.map((day) => ({
      sql: AGREE_ANEW,
      values: [driver, day.RouteDay, JSON.stringify(declaredIn(day))],
    })),
  ])
}

const declaredIn = (day: Partial<Declared>): Partial<Declared> =>
  Object.fromEntries(DECLARED.map((name) => [name, day[name]]))
