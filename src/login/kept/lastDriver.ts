import { uploadMemSnapBackupFile } from '../../backup/uploads/backupUploads.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, type Settings } from '../../config/settings.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { allQueues } from '../../core/queues.ts'
import { fromJson } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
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

/** Nothing is lost: the rows of the job clock are never sent, and the routes are kept in `LEFT_BY_OTHERS`. */
const MAKE_WAY: Statement[] = [{ sql: 'DELETE FROM clocklog' }, { sql: 'DELETE FROM routedetails' }]

/** Settings that are kept for each driver: what the carrier doesn't know, or not yet, and the rules of his last weeks. */
const WAITING_SETTINGS = [
  'WAITING_ROUTE_TIMES',
  'CHECKS_OF_DAY',
  'WEB_LINKS_SETTINGS',
  'EARLIER_RULE_CHOICES',
] as const

/** What earlier drivers have left here, by person id. */
export const leftByOthers = () => objectOf(fromJson(configText('LEFT_BY_OTHERS')))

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
