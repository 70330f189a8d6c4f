import { DAY_UNIX, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { timeOf } from '../../elog/rows/heard.ts'
import { isEntryOf, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, INSPECTIONS } from '../../records/log/elogRow.ts'
import { getPreviousAssetInspections, type PreviousInspection } from '../../server/lists/onDemand.ts'
import { CANADIAN_CONDITIONS, reportOf, tellsRepair } from './comment.ts'

/**
 * What the driver's own log adds: when it was, and how the defects were mended. `at` is 0 and `resolution` empty for an inspection of somebody
 * else's.
 */
export type Previous = PreviousInspection & { at: number; resolution: string; isMended: boolean }

const DAYS = 2

/** The carrier's list of a vehicle's last inspections. It tells no times and no repairs. */
export async function previousInspections(vehicle: number): Promise<Previous[]> {
  const today = todayMidnight()
  const [sent, rows] = await Promise.all([
    getPreviousAssetInspections(vehicle, Date.now() - DAYS * DAY_UNIX),
    readDay(dayDelta(today, -DAYS), { lastDay: today }),
  ])
  const own = rows.filter(({ status }) => INSPECTIONS.includes(status))
  const left = [...own]
  return sent.map((inspection) => {
    const place = left.findIndex((row) => wordsOf(commentOf(row)) === wordsOf(inspection.InspectComments))
    // If a defect was found again after its repair, the two inspections may say the same: each row of the log stands for one of them.
    const [row] = place < 0 ? [] : left.splice(place, 1)
    if (!row) return { ...inspection, at: 0, resolution: '', isMended: false }
    const resolution = row.resolution ?? ''
    return { ...inspection, at: timeOf(row), resolution, isMended: resolution !== '' || isMended(row, own) }
  })
}

/** In Canada the driver tells a repair by a further inspection, seconds after the one that found the defects. It names what is still broken. */
function isMended(row: ElogRow, own: ElogRow[]): boolean {
  const comment = commentOf(row)
  if (tellsRepair(comment) && reportOf(comment).condition === CANADIAN_CONDITIONS[0]) return true
  return own.some((later) => {
    const after = timeOf(later) - timeOf(row)
    const isOfVehicle = later.inspectionassetid === row.inspectionassetid
    return isOfVehicle && after > 0 && after < MINUTE && tellsRepair(commentOf(later))
  })
}

const commentOf = (row: ElogRow) => summaryOf(row.logdate)?.Inspections.find(isEntryOf(row))?.Comment ?? ''

/** The carrier adds markup, and leaves out colons. */
const wordsOf = (comment: string) => comment.replace(/<[^>]*>|[^\p{L}\p{N}]/gu, '')
