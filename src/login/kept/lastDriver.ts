import { uploadMemSnapBackupFile } from '../../backup/uploads/backupUploads.ts'
import { agreeOn } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, type Settings, storeSettings } from '../../config/settings.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { allQueues } from '../../core/queues.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { fromJson } from '../../core/values.ts'
import { completeTimes } from '../../jobs/times/pastRouteTimes.ts'
import type { Away } from '../../papers/followVehicle.ts'
import { PRESENT_ROUTE } from '../../papers/upload/routeRows.ts'
import { phone } from '../../platform/phone.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { listOf, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'

/** The end of the log of driver ?1, 0 without one. A clock that ran ahead leaves an empty duty at a time to come. */
const LOG_END = `ifnull(
  (SELECT max(endtime) FROM elog WHERE peopleid = ?1 AND status BETWEEN 0 AND 3 AND starttime < endtime), 0)`

/** Another driver takes the phone: what ran ended with the last one's log. */
const endedWithLog = (driver: number): Statement[] =>
  allQueues().flatMap(({ table, lasts }) => {
    if (!lasts) return []
    const [begins, ends] = lasts
    const sql = `UPDATE ${table} SET ${ends} = max(${begins}, ${LOG_END}) WHERE peopleid = ?1 AND ${ends} IS NULL`
    return { sql, values: [driver] }
  })

/** When the driver had last begun to work. */
const lastWork = async (driver: number) => {
  const sql = 'SELECT ifnull(max(starttime), 0) AS begun FROM elog WHERE peopleid = ? AND status IN (2, 3)'
  return (await db.read<{ begun: number }>(sql, [driver]))[0].begun
}

/** The job clock's rows go nowhere, and the routes wait beside his settings. */
const MAKE_WAY: Statement[] = [{ sql: 'DELETE FROM clocklog' }, { sql: 'DELETE FROM routedetails' }]

/** What the carrier hasn't heard, or must get back, and by which rules the driver's last weeks are judged. */
const WAITING_SETTINGS = [
  'WAITING_ROUTE_TIMES',
  'UNREAD_LOG_ROWS',
  'WEB_LINKS_SETTINGS',
  'EARLIER_RULE_CHOICES',
] as const

const leftByOthers = () => objectOf(fromJson(configText('LEFT_BY_OTHERS')))

/**
 * He has worked on another phone since: open stops that wait here would take the place of newer ones. They stay where nobody knows that he has.
 * Truck and papers wait on where he has changed them, today's for the carrier's word. What he added to a past day goes with whatever he drives
 * when it is sent.
 */
export async function leaveRoutes(driver: number, route: 'may be old' | 'is old'): Promise<void> {
  const timesIn = route === 'is old' ? completeTimes : (waitingTimes: string) => waitingTimes
  if (driver === configNumber('PERSON_ID')) {
    const waiting = await db.read<RoutedetailsRow>('SELECT * FROM routedetails ORDER BY rowid')
    const { staying, statements } = await leftRoutes(waiting, driver)
    await db.transact([
      ...statements,
      { sql: 'DELETE FROM routedetails' },
      ...staying.map((row) => insertInto('routedetails', row)),
    ])
    await storeSettings({ WAITING_ROUTE_TIMES: timesIn(configText('WAITING_ROUTE_TIMES')) })
    return
  }
  const left = leftByOthers()
  if (!left[driver]) return
  const own = objectOf(left[driver])
  const WAITING_ROUTE_TIMES = timesIn(textOf(own.WAITING_ROUTE_TIMES))
  const waiting = listOf(fromJson(textOf(own.routes))) as Partial<RoutedetailsRow>[]
  const { staying, statements } = await leftRoutes(waiting, driver)
  await db.transact(statements)
  const routes = staying.length > 0 ? JSON.stringify(staying) : ''
  const others = { ...left, [driver]: { ...own, WAITING_ROUTE_TIMES, routes } }
  await storeSettings({ LEFT_BY_OTHERS: JSON.stringify(others) })
}

type Route = Partial<RoutedetailsRow>

/** A route goes by its day from now on: he may have got another one with his other phone. */
async function leftRoutes(
  routes: Route[],
  driver: number,
): Promise<{ staying: Route[]; statements: Statement[] }> {
  const dayOf = ({ routedata }: Route) => wholeOf(objectOf(fromJson(routedata ?? '')).RouteDate)
  const isPresent = (row: Route) => !row.fld1 && dayOf(row) + DAY_UNIX > Date.now()
  const away: Away = { begun: await lastWork(driver), back: Date.now() }
  return {
    staying: routes.map((row) => ({ ...row, routeid: row.fld1 ? PRESENT_ROUTE : dayOf(row) })),
    statements: routes.some(isPresent) ? agreeOn('overtaken', 0, away, driver) : [],
  }
}

/**
 * For the transaction that names the next driver: the last one's work makes way for what the next one had left here.
 * Undefined when it can't be read: then it stays.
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

/** It is older than what the server says at a login. In a desktop browser there is one for everybody. */
export async function dropSnapshot({ PeopleID, USERKEY, CompanyID }: Reply): Promise<void> {
  const person = wholeOf(PeopleID)
  // Nobody is signed in yet.
  const sender = {
    USERKEY: textOf(USERKEY),
    USERNAME: person,
    PEOPLEID: person,
    COMPANYID: wholeOf(CompanyID),
  }
  await uploadMemSnapBackupFile(person, sender)
  await Promise.all([phone.files.remove(snapshotFile(person)), db.write('DELETE FROM jobs')])
}
