import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isMoveRow } from '../../elog/rows/dayRows.ts'
import { DRIVING, type ElogRow } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'

/** Marks the truck's records that the driver's log explains: they are nobody else's to answer for. */
export async function coverDrivingLocal(assetid: number, day: number): Promise<void> {
  if (!assetid || !day) return
  const driver = getPeopleID()
  const rows = (await readDay(day)).filter((row) => row.assetid === assetid && explainsMotion(row))
  await db.writeAll(
    'UPDATE periodic SET covered = ? WHERE assetid = ? AND transtime >= ? AND transtime < ? AND covered = 0',
    rows.map(({ starttime, endtime }) => [driver, assetid, starttime - MINUTE, endtime + MINUTE]),
  )
}

const explainsMotion = (row: ElogRow) =>
  row.status === DRIVING || isMoveRow(row) || /Agriculture Exemption|Short-Haul/.test(row.reason)

/** Each with the truck of its manifest. */
export async function coverManifestDays(firstDay: number): Promise<void> {
  for (const [day, { RouteTracktorID }] of Object.entries(routeData.manifest))
    if (Number(day) >= firstDay) await coverDrivingLocal(Number(RouteTracktorID), Number(day))
}
