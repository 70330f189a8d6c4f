import { uploadMemSnapBackupFile } from '../../backup/uploads/backupUploads.ts'
import { agreeOn } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, type Settings, storeSettings } from '../../config/settings.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { allQueues } from '../../core/queues.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { fromJson } from '../../core/values.ts'
import { ownTimes } from '../../jobs/times/pastRouteTimes.ts'
import type { Away } from '../../papers/followVehicle.ts'
import { PRESENT_ROUTE } from '../../papers/upload/routeRows.ts'
import { phone } from '../../platform/phone.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { listOf, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'

/** SQL: until when the log of driver ?1 goes; 0 without a log. */
const LOG_END = `ifnull(
  (SELECT max(endtime) FROM elog WHERE peopleid = ?1 AND status BETWEEN 0 AND 3 AND starttime < endtime), 0)`

/** Another driver takes the phone. A job or working day that was still open ends where the last driver's log ends. */
const endedWithLog = (driver: number): Statement[] =>
  allQueues().flatMap(({ table, lasts }) => {
    if (!lasts) return []
    const [begins, ends] = lasts
    const sql = `UPDATE ${table} SET ${ends} = max(${begins}, ${LOG_END}) WHERE peopleid = ?1 AND ${ends} IS NULL`
    return { sql, values: [driver] }
  })

const lastWork = async (driver: number) => {
  const sql = `SELECT ifnull(max(starttime), 0) AS begun FROM elog
    WHERE peopleid = ? AND status IN (${DRIVING}, ${ON_DUTY})`
  return (await db.read<{ begun: number }>(sql, [driver]))[0].begun
}

/** Nothing is lost: the rows of the job clock are never sent, and the routes are kept in `LEFT_BY_OTHERS`. */
const MAKE_WAY: Statement[] = [{ sql: 'DELETE FROM clocklog' }, { sql: 'DELETE FROM routedetails' }]

/** Settings that are kept for each driver: what the carrier doesn't know, or not yet, and the rules of his last weeks. */
const WAITING_SETTINGS = [
  'WAITING_ROUTE_TIMES',
  'CHECKS_OF_DAY',
  'WEB_LINKS_SETTINGS',
  'EARLIER_RULE_CHOICES',
] as const

const leftByOthers = () => objectOf(fromJson(configText('LEFT_BY_OTHERS')))

/**
 * The driver has worked on another phone, or may have, while routes waited here. `is old`: times of stops that he hasn't left
 * are dropped, as they would replace newer ones. `may be old`: they stay. Changes to truck and papers go on waiting; those of
 * today until the carrier has told its own.
 */
export async function leaveRoutes(driver: number, route: 'may be old' | 'is old'): Promise<void> {
  const timesIn = route === 'is old' ? ownTimes : (waitingTimes: string) => waitingTimes
  await (driver === configNumber('PERSON_ID')
    ? leavePresentRoutes(driver, timesIn)
    : leavePutAwayRoutes(driver, timesIn))
}

type TimesIn = (waitingTimes: string) => string

/** He was the last driver here: his routes still lie in their table. */
async function leavePresentRoutes(driver: number, timesIn: TimesIn): Promise<void> {
  const waiting = await db.read<RoutedetailsRow>('SELECT * FROM routedetails ORDER BY rowid')
  const { staying, statements } = await leftRoutes(waiting, driver)
  await db.transact([
    ...statements,
    { sql: 'DELETE FROM routedetails' },
    ...staying.map((row) => insertInto('routedetails', row)),
  ])
  await storeSettings({ WAITING_ROUTE_TIMES: timesIn(configText('WAITING_ROUTE_TIMES')) })
}

/** Another driver has had the phone since: his routes were put away. */
async function leavePutAwayRoutes(driver: number, timesIn: TimesIn): Promise<void> {
  const left = leftByOthers()
  if (!left[driver]) return
  const own = objectOf(left[driver])
  const waiting = listOf(fromJson(textOf(own.routes))) as Route[]
  const { staying, statements } = await leftRoutes(waiting, driver)
  await db.transact(statements)
  const kept = {
    ...own,
    WAITING_ROUTE_TIMES: timesIn(textOf(own.WAITING_ROUTE_TIMES)),
    routes: staying.length > 0 ? JSON.stringify(staying) : '',
  }
  await storeSettings({ LEFT_BY_OTHERS: JSON.stringify({ ...left, [driver]: kept }) })
}

type Route = Partial<RoutedetailsRow>

/** Names each waiting route by its day. Its number may be outdated: the driver may have got another route on his other phone. */
async function leftRoutes(
  routes: Route[],
  driver: number,
): Promise<{ staying: Route[]; statements: Statement[] }> {
  const dayOf = ({ routedata }: Route) => wholeOf(objectOf(fromJson(routedata ?? '')).RouteDate)
  const isPresent = (row: Route) => !row.fld1 && dayOf(row) + DAY_UNIX > Date.now()
  const away: Away = { begun: await lastWork(driver), back: Date.now() }
  return {
    // A row with `fld1` completes a past day, and goes up with whichever route is today's.
    staying: routes.map((row) => ({ ...row, routeid: row.fld1 ? PRESENT_ROUTE : dayOf(row) })),
    statements: routes.some(isPresent) ? agreeOn('overtaken', 0, away, driver) : [],
  }
}

/**
 * Puts away what the last driver hasn't sent, and takes out what the next one had left here. Both belong into the transaction
 * that stores the next driver's sign-in. Undefined if the last driver's routes can't be read: then he can't be replaced.
 */
export async function exchangeWork(
  nextDriver: number,
): Promise<{ statements: Statement[]; settings: Settings } | undefined> {
  const lastDriver = configNumber('PERSON_ID')
  const routes = await db.tryRead('SELECT * FROM routedetails ORDER BY rowid')
  if (!routes.ok) return undefined
  const left: Reply = {
    ...leftByOthers(),
    [lastDriver]: {
      ...Object.fromEntries(WAITING_SETTINGS.map((key) => [key, configText(key)])),
      routes: routes.value.length > 0 ? JSON.stringify(routes.value) : '',
    },
  }
  const own = objectOf(left[nextDriver])
  const others = Object.entries(left).filter(
    ([driver, texts]) => Number(driver) !== nextDriver && Object.values(objectOf(texts)).some(Boolean),
  )
  const ownRoutes = listOf(fromJson(textOf(own.routes))) as Partial<RoutedetailsRow>[]
  return {
    statements: [
      ...endedWithLog(lastDriver),
      ...MAKE_WAY,
      ...ownRoutes.map((row) => insertInto('routedetails', row)),
    ],
    settings: {
      ...Object.fromEntries(WAITING_SETTINGS.map((key) => [key, textOf(own[key])])),
      LEFT_BY_OTHERS: JSON.stringify(Object.fromEntries(others)),
    },
  }
}

/** Sends the snapshot of the last run to the carrier, and deletes it: what the server says at a login is newer. */
export async function dropSnapshot({ PeopleID, USERKEY, CompanyID }: Reply): Promise<void> {
  const person = wholeOf(PeopleID)
  // The new driver isn't signed in yet, so the request names him itself.
  const sender = {
    USERKEY: textOf(USERKEY),
    USERNAME: person,
    PEOPLEID: person,
    COMPANYID: wholeOf(CompanyID),
  }
  await uploadMemSnapBackupFile(person, sender)
  await Promise.all([phone.files.remove(snapshotFile(person)), db.write('DELETE FROM jobs')])
}
