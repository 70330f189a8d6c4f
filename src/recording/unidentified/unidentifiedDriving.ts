// The list of unidentified driving: the engine's records tell it, and the driver's log doesn't.
import { db } from '../../config/db.ts'
import { isAgExempt } from '../../config/facts/ruleChoices.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { logDownloaded } from '../../elog/changeDay.ts'
import { readRows } from '../../elog/rows/elogTable.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { setDrives, type UnassignedDrive, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { IS_MOVING, type PeriodicRow } from '../../records/rows/engine/periodic.ts'
import type { UnassignedReviewedRow } from '../../records/rows/log/unassigned_reviewed.ts'
import { checkAndUpdateTodayDriving, isTeamsDay, tractorOf } from './missedDriving.ts'
import { type MovingRecord, unidentifiedStretches } from './stretches.ts'

export const REVIEW_PAGE = 'unassigneddriving'

/** For the app's timers. While the driver reviews the list, it doesn't change. */
export async function findUnidentifiedDriving(): Promise<void> {
  if (topPage() !== REVIEW_PAGE && !unassignedDriving.busyGettingUnassignedDriving)
    await getUnassignedDrivingFromLocal()
}

/**
 * Makes the list anew, for two weeks or with `allData` for 180 days. If anything can't be read, the old list stays: without the
 * driver's log, all of his own driving would be on the new one.
 */
export async function getUnassignedDrivingFromLocal({ allData = false } = {}): Promise<void> {
  // Where the driver may edit his driving, none is unidentified.
  if (isConfigTrue('ALLOW_DRIVE_UPDATE')) return
  await logDownloaded()
  const driver = getPeopleID()
  const found = await drivesSince(dayDelta(todayMidnight(), allData ? -180 : -14), driver)
  const drives = found && (await withDecisions(found, driver))
  if (!drives || driver !== getPeopleID()) return
  setDrives(drives)
  await checkAndUpdateTodayDriving()
}

/** Reads one day at a time, so that the screen stays quick. */
async function drivesSince(firstDay: number, driver: number): Promise<UnassignedDrive[] | undefined> {
  const trucks = await db.tryRead<{ assetid: number }>(
    `SELECT DISTINCT assetid FROM periodic
     WHERE peopleid = ?1 AND transtime >= ?2 AND assetid >= 0 AND covered IN (0, ?1)`,
    [driver, firstDay],
  )
  if (!trucks.ok) return undefined
  const drives: UnassignedDrive[] = []
  for (const { assetid } of trucks.value) {
    for (let day = firstDay; day <= todayMidnight(); day = dayDelta(day, 1)) {
      const ofDay = await drivesOf(assetid, day, driver)
      if (!ofDay) return undefined
      drives.push(...ofDay)
    }
  }
  return drives
}

/**
 * Of the last hour nobody knows yet what a co-driver's log explains: the carrier may get it half an hour late, and this phone hears of it
 * within 15 minutes more.
 */
const lastKnown = (day: number) => Date.now() - (isTeamsDay(day) ? HOUR : 0)

async function drivesOf(truck: number, day: number, driver: number): Promise<UnassignedDrive[] | undefined> {
  const records = await db.tryRead<MovingRecord & Pick<PeriodicRow, 'covered'>>(
    `SELECT transtime, assetid, iosixstr, vin, covered FROM periodic
     WHERE assetid = ? AND transtime >= ? AND transtime < ? AND covered IN (0, ?) AND ${IS_MOVING} ORDER BY transtime`,
    [truck, day, Math.min(dayDelta(day, 1), lastKnown(day)), driver],
  )
  if (!records.ok) return undefined
  if (records.value.length === 0) return []

  const { sql, values } = readRows({ driver, from: day, to: day })
  const rows = await db.tryRead<ElogRow>(sql, values)
  if (!rows.ok) return undefined
  // The phone may lack the log of an old day. Then the carrier's word counts which of these records are the driver's own.
  const open = records.value.filter(({ covered }) => covered === 0 || rows.value.length > 0)
  return unidentifiedStretches(open, {
    day,
    rows: rows.value,
    tractor: tractorOf(day),
    isFarmer: isAgExempt() || build.agriculture === 1,
    minimum: configNumber('UNIDENTIFIED_MINUTES_MINIMUM'),
  })
}

/** The name under which the driver's decisions about a drive are stored. */
export const assetNameOf = ({ assetid }: UnassignedDrive) =>
  assetid === 0 ? 'None' : getAssetNameFromID(assetid)

async function withDecisions(
  drives: UnassignedDrive[],
  driver: number,
): Promise<UnassignedDrive[] | undefined> {
  const rows = await db.tryRead<UnassignedReviewedRow>(
    'SELECT assetname, starttime, endtime, reviewed FROM unassigned_reviewed WHERE peopleid = ? ORDER BY rowid',
    [driver],
  )
  if (!rows.ok) return undefined
  return drives.map((drive) => {
    const decision = rows.value.findLast(
      ({ starttime, endtime, assetname }) =>
        starttime === drive.startTime && endtime === drive.endTime && assetname === assetNameOf(drive),
    )
    return decision ? { ...drive, reviewed: decision.reviewed } : drive
  })
}
