// The server takes a log day as a whole: a day that this phone began in the middle, or kept while the driver went on
// elsewhere, would replace what he did on another one. A log in doubt goes up only once the server's copy has joined it.
import { agreeOn, readAgreedFrom } from '../config/agreed.ts'
import { db } from '../config/db.ts'
import { configText, setConfigSettingsStr } from '../config/settings.ts'
import type { ElogRow } from '../records/log/elogRow.ts'

const IN_DOUBT = 'DRIVERS_WITH_LOG_IN_DOUBT'

/** Whether the driver may have told more of his log elsewhere than this phone knows. */
export const isLogInDoubt = (driver: number) => driversInDoubt().includes(driver)

export const doubtLogs = (drivers: number[]) => store([...driversInDoubt(), ...drivers])

/** Whoever has no log on this phone may have one elsewhere: it never had his, or has lost it. */
export const holdsLog = async (driver: number) =>
  (await db.read('SELECT 1 FROM elog WHERE peopleid = ? LIMIT 1', [driver])).length > 0

/** Over a restart, too: from now on a day that differs from the server's is one that the driver has changed. */
export const noteLogJoined = (driver: number) => store(driversInDoubt().filter((other) => other !== driver))

const driversInDoubt = () => configText(IN_DOUBT).split(';').filter(Boolean).map(Number)
const store = (drivers: number[]) => setConfigSettingsStr(IN_DOUBT, [...new Set(drivers)].join(';'))

/** A test of whether the phone hasn't stored the answer to an upload of a day: that may have been the office's version. */
export async function unansweredDays(driver: number): Promise<(day: number) => boolean> {
  const sent = await readAgreedFrom('sent', driver, 0, Number.MAX_SAFE_INTEGER)
  return (day) => !sent.ok || sent.value.some((copy) => copy.day === day)
}

/** Before they are sent: the carrier may hear them, its answer be lost, and the app be killed. False when the phone is full. */
export const noteSent = async (sent: { day: number; rows: ElogRow[] }[]): Promise<boolean> =>
  (await db.transact(sent.flatMap(({ day, rows }) => agreeOn('sent', day, rows, rows[0].peopleid)))).ok

export const noteAnswered = (driver: number, day: number) =>
  db.transact(agreeOn('sent', day, undefined, driver))
