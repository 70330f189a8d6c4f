import { db } from '../config/db.ts'
import { openSilences } from '../config/facts/silences.ts'
import { getPeopleID } from '../config/signIn.ts'
import { dayDelta, wholeSeconds } from '../core/time/clock.ts'
import type { Statement } from '../platform/storage/database.ts'
import { summaryOf } from '../records/log/eldSummaryObj.ts'
import { CERTIFIED, type ElogRow, type NewElogRow } from '../records/log/elogRow.ts'
import { routeData } from '../records/route/routeData.ts'
import { type ChangeOptions, changeDay, type DayChange, NO_CHANGE } from './changeDay.ts'
import { goingOnAsSaid } from './plans/goingOnAsSaid.ts'
import { isAssumed, said } from './rows/claim.ts'
import { type DayRow, lastDuty, overlap, planTo, tellsTime } from './rows/dayRows.ts'
import { certificationOf } from './rows/elogTable.ts'
import { newRow } from './rows/newRow.ts'

export const isCertification = ({ status }: NewElogRow) => status === CERTIFIED

/** Whether the driver has certified the day. A day that can't be read counts as certified. */
export async function checkElogLock(day: number): Promise<boolean> {
  const { sql, values } = certificationOf(getPeopleID(), day)
  const found = await db.tryRead(sql, values)
  return !found.ok || found.value.length > 0
}

type Certifying = {
  odometer?: number
  assetid?: number
  /** Completes the day's rows in the same transaction. If it answers `undefined`, the day isn't certified. */
  complete?: (rows: DayRow[]) => DayRow[] | undefined
  /** Stored in the same transaction. */
  alongside?: Statement[]
}

/** Certifies the day. A day that is certified already stays as it is. */
export async function lockElog(
  day: number,
  { complete = (rows) => rows, alongside, ...given }: Certifying = {},
): Promise<DayChange> {
  const driver = getPeopleID()
  const certification = newRow({
    status: CERTIFIED,
    starttime: day,
    endtime: day,
    odometer: given.odometer ?? null,
    assetid: given.assetid || (summaryOf(day)?.RouteTractorID ?? routeData.routeTractorID),
  })
  const certify = (rows: ElogRow[]) => {
    const own = rows.filter(({ logdate }) => logdate === day)
    const completed = isBeingAsked(own) ? undefined : complete(own)
    if (!completed) return NO_CHANGE
    const next = rows.filter(({ logdate }) => logdate > day)
    return planTo(rows, [...withHisWord([...completed, ...next], day), certification])
  }
  const outcome = await changeDay(day, certify, { lastDay: dayDelta(day, 1), once: true, alongside })
  if (outcome !== 'changed') return outcome

  // Looked up again: a reply may have brought new summaries meanwhile.
  const summary = driver === getPeopleID() && summaryOf(day)
  if (summary) summary.CertDateTime = wholeSeconds(Date.now())
  return outcome
}

/** A phone has filled a part of the day, and the driver is still to tell what he did then. If he signed now, that would become his word. */
const isBeingAsked = (rows: DayRow[]) =>
  openSilences().some(({ from, until }) =>
    rows.some((row) => isFilled(row) && overlap(row, { starttime: from, endtime: until })),
  )

const isFilled = (row: DayRow) => tellsTime(row) && isAssumed(row)

/**
 * By signing the day, the driver says all of it, also what a phone had only filled. A duty that goes on over midnight is said for the next
 * day, too: who signs a rest from 20:00 has rested until it ends.
 */
function withHisWord(rows: DayRow[], day: number): DayRow[] {
  const last = lastDuty(rows.filter(({ logdate }) => logdate === day))
  const isMeant = (row: DayRow) => isFilled(row) && row.logdate === day
  const signed = rows.map((row) => (isMeant(row) ? said(row, row.starttime) : row))
  return last ? goingOnAsSaid(signed, last) : signed
}

/** Takes the day's certification back. The day goes to the server, also if only the server holds a certification. */
export async function removeLogSignOff(
  day: number,
  { alongside }: Pick<ChangeOptions, 'alongside'> = {},
): Promise<DayChange> {
  const uncertify = (rows: ElogRow[]) => ({
    ...NO_CHANGE,
    deletes: rows.filter(isCertification),
    updates: rows.filter((row) => !isCertification(row)),
  })
  const outcome = await changeDay(day, uncertify, { once: true, evenCertified: true, alongside })
  if (outcome !== 'changed') return outcome

  const summary = summaryOf(day)
  if (summary) summary.CertDateTime = 0
  return outcome
}
