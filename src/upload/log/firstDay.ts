// The server takes a log day as a whole: a day that this phone began in the middle would replace what the driver did
// before, on another one.
import { db } from '../../config/db.ts'
import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { tuning } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/clock.ts'

const FIRST_DAY = `SELECT logdate, MAX(uploaded) AS isShared FROM elog WHERE peopleid = ?
  GROUP BY logdate ORDER BY logdate LIMIT 1`

/** The log day on which the phone began with the driver's log, until the server's copy has joined it. */
export async function unknownFirstDay(driver: number): Promise<number | undefined> {
  if (joinedDrivers().includes(driver)) return undefined
  const today = todayMidnight()
  const [first] = await db.read<{ logdate: number; isShared: number }>(FIRST_DAY, [driver])
  if (!first) return today
  const isRecent = first.logdate >= dayDelta(today, -tuning.LOCAL_DAYS_BACK)
  return isRecent && !first.isShared ? first.logdate : undefined
}

/** Over a restart, too: from now on a day that differs from the server's is one that the driver has changed. */
export const noteLogJoined = (driver: number) => storeDrivers([...othersThan(driver), driver])

/** The phone has given his log up, and will begin it anew. */
export const forgetLogJoined = (driver: number) => storeDrivers(othersThan(driver))

const joinedDrivers = () => configText('DRIVERS_WITH_JOINED_LOG').split(';').filter(Boolean).map(Number)
const othersThan = (driver: number) => joinedDrivers().filter((other) => other !== driver)
const storeDrivers = (drivers: number[]) => setConfigSettingsStr('DRIVERS_WITH_JOINED_LOG', drivers.join(';'))
