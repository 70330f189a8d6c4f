// The server takes a log day as a whole: a day that this phone began in the middle, or kept while the driver went on
// elsewhere, would replace what he did on another one. It goes up only once the server's copy has joined it.
import { agreeOn, readAgreedFrom } from '../config/agreed.ts'
import { db } from '../config/db.ts'
import { configText, setConfigSettingsStr } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { tuning } from '../core/build.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import type { ElogRow } from '../records/log/elogRow.ts'

const JOINED = 'DRIVERS_WITH_JOINED_LOG'
const IN_DOUBT = 'DRIVERS_WITH_LOG_IN_DOUBT'
type List = typeof JOINED | typeof IN_DOUBT

const FIRST_DAY = `SELECT logdate, MAX(uploaded = 1) AS isShared FROM elog WHERE peopleid = ?
  GROUP BY logdate ORDER BY logdate LIMIT 1`

/** The log day on which the phone began with the driver's log, until the server's copy has joined it. */
export async function unknownFirstDay(driver: number): Promise<number | undefined> {
  if (driversIn(JOINED).includes(driver)) return undefined
  const today = todayMidnight()
  const [first] = await db.read<{ logdate: number; isShared: number }>(FIRST_DAY, [driver])
  if (!first) return today
  const isRecent = first.logdate >= dayDelta(today, -tuning.LOCAL_DAYS_BACK)
  return isRecent && !first.isShared ? first.logdate : undefined
}

/** Whether the driver may have gone on with his log elsewhere since the phone last knew. */
export const isLogInDoubt = (driver: number) => driversIn(IN_DOUBT).includes(driver)

export const doubtLogs = (drivers: number[]) => store(IN_DOUBT, [...driversIn(IN_DOUBT), ...drivers])

export const lacksServerCopy = async (driver: number) =>
  isLogInDoubt(driver) || (await unknownFirstDay(driver)) !== undefined

/** A test of whether a log day of the signed-in driver's may go to the server. */
export async function joinedDays(): Promise<(day: number) => boolean> {
  const driver = getPeopleID()
  const firstDay = await unknownFirstDay(driver)
  return (day) => day !== firstDay && !isLogInDoubt(driver)
}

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

/** Over a restart, too: from now on a day that differs from the server's is one that the driver has changed. */
export const noteLogJoined = (driver: number) =>
  Promise.all([store(JOINED, [...driversIn(JOINED), driver]), takeOut(IN_DOUBT, driver)])

/** The phone has given his log up, and will begin it anew. */
export const forgetLogJoined = (driver: number) => takeOut(JOINED, driver)

const driversIn = (list: List) => configText(list).split(';').filter(Boolean).map(Number)
const store = (list: List, drivers: number[]) => setConfigSettingsStr(list, [...new Set(drivers)].join(';'))

const takeOut = (list: List, driver: number) =>
  store(
    list,
    driversIn(list).filter((other) => other !== driver),
  )
