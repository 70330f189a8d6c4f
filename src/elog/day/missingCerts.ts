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

const UNCERTIFIED = `SELECT logdate FROM elog WHERE peopleid = ? AND logdate >= ? AND logdate < ?
  GROUP BY logdate HAVING MAX(status = ${CERTIFIED}) = 0 ORDER BY logdate`

/** Updates the list of past days that the driver has still to certify. */
export async function missingCerts(): Promise<void> {
  const today = todayMidnight()
  const window = [dayDelta(today, -tuning.LOCAL_DAYS_BACK), dayDelta(today, -configNumber('DAYS_CERT_REQ'))]
  const days = asksForCertification()
    ? await db.read<{ logdate: number }>(UNCERTIFIED, [getPeopleID(), ...window])
    : []
  certification.certDayList = days.map(({ logdate }) => logdate)
}
