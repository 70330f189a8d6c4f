// What becomes of the routes that wait on this phone when the driver has worked on another one, or may have.
import { agreeOn } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, storeSettings } from '../../config/settings.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { fromJson } from '../../core/values.ts'
import { ownTimes } from '../../jobs/times/pastRouteTimes.ts'
import type { Away } from '../../papers/followVehicle.ts'
import { PRESENT_ROUTE } from '../../papers/upload/routeRows.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { listOf, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import { leftByOthers } from './lastDriver.ts'

/**
 * The changes to truck and papers go on waiting; those of today until the carrier has told its own. If the route `is old`, the times of
 * its stops stay only where this phone can know them (`ownTimes`).
 */
export async function reviseWaitingRoutes(driver: number, route: 'may be old' | 'is old'): Promise<void> {
  const timesIn = route === 'is old' ? ownTimes : (waitingTimes: string) => waitingTimes
  await (driver === configNumber('PERSON_ID')
    ? reviseInTable(driver, timesIn)
    : reviseInSettings(driver, timesIn))
}

type TimesIn = (waitingTimes: string) => string

/** He was the last driver here: his routes still lie in their table. */
async function reviseInTable(driver: number, timesIn: TimesIn): Promise<void> {
  const waiting = await db.read<RoutedetailsRow>('SELECT * FROM routedetails ORDER BY rowid')
  const { routes, statements } = await revised(waiting, driver)
  await db.transact([
    ...statements,
    { sql: 'DELETE FROM routedetails' },
    ...routes.map((row) => insertInto('routedetails', row)),
  ])
  await storeSettings({ WAITING_ROUTE_TIMES: timesIn(configText('WAITING_ROUTE_TIMES')) })
}

/** Another driver has had the phone since: his routes were put away. */
async function reviseInSettings(driver: number, timesIn: TimesIn): Promise<void> {
  const left = leftByOthers()
  if (!left[driver]) return
  const own = objectOf(left[driver])
  const waiting = listOf(fromJson(textOf(own.routes))) as Route[]
  const { routes, statements } = await revised(waiting, driver)
  await db.transact(statements)
  const kept = {
    ...own,
    WAITING_ROUTE_TIMES: timesIn(textOf(own.WAITING_ROUTE_TIMES)),
    routes: routes.length > 0 ? JSON.stringify(routes) : '',
  }
  await storeSettings({ LEFT_BY_OTHERS: JSON.stringify({ ...left, [driver]: kept }) })
}

type Route = Partial<RoutedetailsRow>

/** Names each waiting route by its day. Its number may be outdated: the driver may have got another route on his other phone. */
async function revised(
  waiting: Route[],
  driver: number,
): Promise<{ routes: Route[]; statements: Statement[] }> {
  const dayOf = ({ routedata }: Route) => wholeOf(objectOf(fromJson(routedata ?? '')).RouteDate)
  const isPresent = (row: Route) => !row.fld1 && dayOf(row) + DAY_UNIX > Date.now()
  const away: Away = { begun: await lastWork(driver), back: Date.now() }
  return {
    // A row with `fld1` completes a past day, and goes up with whichever route is today's.
    routes: waiting.map((row) => ({ ...row, routeid: row.fld1 ? PRESENT_ROUTE : dayOf(row) })),
    statements: waiting.some(isPresent) ? agreeOn('overtaken', 0, away, driver) : [],
  }
}

const lastWork = async (driver: number) => {
  const sql = `SELECT ifnull(max(starttime), 0) AS begun FROM elog
    WHERE peopleid = ? AND status IN (${DRIVING}, ${ON_DUTY})`
  return (await db.read<{ begun: number }>(sql, [driver]))[0].begun
}
