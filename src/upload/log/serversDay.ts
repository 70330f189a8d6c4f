import { getPeopleID } from '../../config/signIn.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { isCertification } from '../../elog/certification.ts'
import { noteAnswered } from '../../elog/joinedLog.ts'
import { isOffices } from '../../elog/plans/joinDay.ts'
import type { Source } from '../../elog/plans/joinDuties.ts'
import { byLogDay } from '../../elog/rows/byLogDay.ts'
import { takeLostAnswer, takeServerDay } from '../../elog/serverCopy.ts'
import type { ElogRow, NewElogRow } from '../../records/log/elogRow.ts'
import { askForLog, isWholeDay } from './logRequest.ts'
import { storedRows, withPlaceNamed } from './logRow.ts'
import { tellIfUnsigned } from './signedDays.ts'

/** A log day as this phone has it. */
export type OwnDay = { day: number; rows: ElogRow[] }

/** A past day with gaps: the phone may have lost a part of it. */
export const isTorn = ({ day, rows }: OwnDay) => day < todayMidnight() && !isWholeDay(day, rows)

/**
 * Takes from the server's copy of a day what the office has changed, and what this phone has lost. False if the copy didn't come, or couldn't be
 * stored.
 */
export async function joinServersDay(driver: number, ours: OwnDay): Promise<boolean> {
  const { day, rows } = ours
  const reply = await askForLog(driver, day)
  if (!reply) return false
  const copy = storedRows(reply.ELDLIST).filter(({ logdate }) => logdate === day)
  // On a full phone this fails, but the log must get to the server all the same.
  await takeLostAnswer(driver, day, copy)
  // Another driver may have the phone by now.
  if (getPeopleID() !== driver) return false
  const isChanged = copy.some(isOffices)
  // The day is whole, and the office hasn't changed it: it can be sent as it is.
  if (!isChanged && !isTorn(ours)) return true
  if (!(await takeServersDay(day, rows, copy, isChanged ? 'office' : 'own copy'))) return false
  await noteAnswered(driver, day)
  return true
}

/** Joins the server's version of a day to the log. False if it couldn't be stored. */
export async function takeServersDay(
  day: number,
  sent: ElogRow[],
  copy: NewElogRow[],
  source: Source,
): Promise<boolean> {
  const driver = getPeopleID()
  const rows = (await Promise.all(copy.map(withPlaceNamed))).flatMap(byLogDay)
  const ofDay = rows.filter(({ logdate }) => logdate === day)
  if (getPeopleID() !== driver || (await takeServerDay(day, sent, ofDay, source)) === 'failed') return false
  if (sent.some(isCertification)) await tellIfUnsigned(day)
  return true
}
