import { DAY_UNIX } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { timeOf } from '../../elog/rows/heard.ts'
import { isEntryOf, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, INSPECTIONS } from '../../records/log/elogRow.ts'
import { getPreviousAssetInspections, type PreviousInspection } from '../../server/lists/onDemand.ts'

/** What the driver's own log adds: when it was, and how the defects were mended. Both are empty for an inspection of somebody else's. */
export type Previous = PreviousInspection & { at: number; resolution: string }

const DAYS = 2

/** The carrier's list of a vehicle's last inspections. It tells no times and no repairs. */
export async function previousInspections(vehicle: number): Promise<Previous[]> {
  const today = todayMidnight()
  const [sent, rows] = await Promise.all([
    getPreviousAssetInspections(vehicle, Date.now() - DAYS * DAY_UNIX),
    readDay(dayDelta(today, -DAYS), { lastDay: today }),
  ])
  const own = rows.filter(({ status }) => INSPECTIONS.includes(status))
  return sent.map((inspection) => {
    const place = own.findIndex((row) => wordsOf(commentOf(row)) === wordsOf(inspection.InspectComments))
    // If a defect was found again after its repair, the two inspections may say the same: each row of the log stands for one of them.
    const [row] = place < 0 ? [] : own.splice(place, 1)
    return { ...inspection, at: row ? timeOf(row) : 0, resolution: row?.resolution ?? '' }
  })
}

const commentOf = (row: ElogRow) => summaryOf(row.logdate)?.Inspections.find(isEntryOf(row))?.Comment ?? ''

/** The carrier adds markup, and leaves out colons. */
const wordsOf = (comment: string) => comment.replace(/<[^>]*>|[^\p{L}\p{N}]/gu, '')
