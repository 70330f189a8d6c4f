import { setAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { getViolations } from '../../hos/violations.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { CLAIMED_BY_HAND } from '../../records/log/elogRow.ts'
import { editDay } from './editDay.ts'

const NOTE = '|Agriculture Exemption 395.1(k)|'

/** A duty's note: the exemption's own text, which replaces that of any other exemption, and then what the driver wrote. */
export const agricultureReason = (reason: string) => `${NOTE} ${driversText(reason)}`

/** Claims the agriculture exemption for every duty of the shown day. */
export async function setAllDayExempt(): Promise<void> {
  const day = eLogData.currentLogDate
  const claim = (row: DayRow) =>
    isDutyRow(row)
      ? {
          ...row,
          reason: agricultureReason(row.reason),
          authority: setAuthority(row.authority, { manAgExempt: CLAIMED_BY_HAND }),
        }
      : row
  if (await editDay(day, (rows) => planTo(rows, rows.map(claim)))) await getViolations(day, { force: true })
}
