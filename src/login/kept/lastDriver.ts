import { uploadMemSnapBackupFile } from '../../backup/uploads/backupUploads.ts'
import { db } from '../../config/db.ts'
import { configNumber, configText, type Settings, storeSettings } from '../../config/settings.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { fromJson } from '../../core/values.ts'
import { completeTimes } from '../../jobs/times/pastRouteTimes.ts'
import { insertOf } from '../../jobs/vehicle/routeRows.ts'
import { phone } from '../../platform/phone.ts'
import type { Statement } from '../../platform/storage/database.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { listOf, objectOf, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { clockDaysSetAside, LOG_END } from '../../upload/clockDays.ts'

/** Their rows don't say whose they are. The job clock's go nowhere, and the routes wait beside his settings. */
const WORK_OF_NOBODY = ['clocklog', 'routedetails']

/** What he made keeps its id for whatever names it. */
const WAITS_FOR_HIM = [
  'unscheduledstop',
  'signature',
  'picture',
  'newassets',
  'newjob',
  'jobratelog',
  'sendqueue',
]

/**
 * A driver has signed out before the carrier had all of his work, or his key was rejected. That work waits for him: it would
 * go to the server as the next one's. So this goes into the transaction that names the next one.
 */
function lastWorkSetAside(lastDriver: number): Statement[] {
  return [
    clockDaysSetAside(lastDriver),
    // A billed time that ran ended with his log.
    {
      sql: `UPDATE jobratelog SET stoptimer = max(starttimer, ${LOG_END})
        WHERE peopleid IS NULL AND stoptimer IS NULL`,
      values: [lastDriver],
    },
    ...WORK_OF_NOBODY.map((table) => ({ sql: `DELETE FROM ${table}` })),
    ...WAITS_FOR_HIM.map((table) => ({
      sql: `UPDATE ${table} SET peopleid = ? WHERE peopleid IS NULL`,
      values: [lastDriver],
    })),
  ]
}

/** What the carrier hasn't heard, or must get back. */
const WAITING_SETTINGS = ['WAITING_ROUTE_TIMES', 'UNREAD_LOG_ROWS', 'WEB_LINKS_SETTINGS'] as const

const leftByOthers = () => objectOf(fromJson(configText('LEFT_BY_OTHERS')))

/** He has worked on another phone since: truck, papers and open stops that wait here would take the place of newer ones. */
export async function dropOldRoutes(driver: number): Promise<void> {
  if (driver === configNumber('PERSON_ID')) {
    await db.write('DELETE FROM routedetails')
    await storeSettings({ WAITING_ROUTE_TIMES: completeTimes(configText('WAITING_ROUTE_TIMES')) })
    return
  }
  const left = leftByOthers()
  if (!left[driver]) return
  const own = objectOf(left[driver])
  const WAITING_ROUTE_TIMES = completeTimes(textOf(own.WAITING_ROUTE_TIMES))
  const others = { ...left, [driver]: { ...own, WAITING_ROUTE_TIMES, routes: '' } }
  await storeSettings({ LEFT_BY_OTHERS: JSON.stringify(others) })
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
    statements: [...lastWorkSetAside(lastDriver), ...ownRoutes.map(insertOf)],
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
