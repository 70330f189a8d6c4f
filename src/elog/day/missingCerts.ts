import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { certification } from '../../records/log/certification.ts'
import { CERTIFIED } from '../../records/log/elogRow.ts'

/** The value of `DAYS_CERT_REQ` with which the carrier asks for no certifications. */
const NEVER = 15

export const asksForCertification = () => configNumber('DAYS_CERT_REQ') !== NEVER

const DAYS = `SELECT logdate, MAX(status = ${CERTIFIED}) AS isCertified FROM elog
  WHERE peopleid = ? AND logdate >= ? AND logdate < ? GROUP BY logdate`

/**
 * The past log days that the driver should have certified by now, the oldest first. Undefined if the log can't be read. Two lists are made
 * of them, which differ on purpose. `missingCerts` is an offer: it has the days that hold something to sign. `checkUncertifiedLogs` bars the
 * way to On Duty: it also has days without any row, as each day needs a record, but none from before the driver agreed to the terms of use.
 */
export async function daysToCertify(): Promise<{ day: number; isEmpty: boolean }[] | undefined> {
  const today = todayMidnight()
  const first = dayDelta(today, -tuning.LOCAL_DAYS_BACK)
  const end = dayDelta(today, -configNumber('DAYS_CERT_REQ'))
  const found = await db.tryRead<{ logdate: number; isCertified: number }>(DAYS, [getPeopleID(), first, end])
  if (!found.ok) return undefined
  const held = new Map(found.value.map(({ logdate, isCertified }) => [logdate, isCertified === 1]))
  return Array.from({ length: tuning.LOCAL_DAYS_BACK }, (_, index) => dayDelta(first, index))
    .filter((day) => day < end && !held.get(day))
    .map((day) => ({ day, isEmpty: !held.has(day) }))
}

/** Updates the list of past days that the driver is offered to certify. */
export async function missingCerts(): Promise<void> {
  const days = await daysToCertify()
  if (days) certification.certDayList = days.filter(({ isEmpty }) => !isEmpty).map(({ day }) => day)
}
