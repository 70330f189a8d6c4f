// Which drivers' logs are in doubt: the driver may have told more of his log with another phone than this one knows. The server replaces a
// log day by what the phone sends, so such a log could delete what he did elsewhere. It goes up only after the server's copy was joined to
// it.
import { agreeOn, readAgreedFrom } from '../config/agreed.ts'
import { db } from '../config/db.ts'
import { configText, setConfigSettingsStr } from '../config/settings.ts'
import type { ElogRow } from '../records/log/elogRow.ts'

const IN_DOUBT = 'DRIVERS_WITH_LOG_IN_DOUBT'

export const isLogInDoubt = (driver: number) => driversInDoubt().includes(driver)

export const doubtLogs = (drivers: number[]) => store([...driversInDoubt(), ...drivers])

/** Whether this phone has any log row of the driver. If it has none, the driver may have a log elsewhere. */
export const holdsLog = async (driver: number) =>
  (await db.read('SELECT 1 FROM elog WHERE peopleid = ? LIMIT 1', [driver])).length > 0

/** The server's copy was joined to the driver's log. What differs from it from now on, the driver has changed. Counts over restarts. */
export const noteLogJoined = (driver: number) => store(driversInDoubt().filter((other) => other !== driver))

const driversInDoubt = () => configText(IN_DOUBT).split(';').filter(Boolean).map(Number)
const store = (drivers: number[]) => setConfigSettingsStr(IN_DOUBT, [...new Set(drivers)].join(';'))

/** Tells of a day whether its last upload has no stored answer. The lost answer may have been the office's version of the day. */
export async function unansweredDays(driver: number): Promise<(day: number) => boolean> {
  const sent = await readAgreedFrom('sent', driver, 0, Number.MAX_SAFE_INTEGER)
  return (day) => !sent.ok || sent.value.some((copy) => copy.day === day)
}

/**
 * Call before days are sent; if it returns false, the phone is full: don't send. The carrier may get the days although its answer never
 * reaches the phone.
 */
export const noteSent = async (sent: { day: number; rows: ElogRow[] }[]): Promise<boolean> =>
  (await db.transact(sent.flatMap(({ day, rows }) => agreeOn('sent', day, rows, rows[0].peopleid)))).ok

export const noteAnswered = (driver: number, day: number) =>
  db.transact(agreeOn('sent', day, undefined, driver))
