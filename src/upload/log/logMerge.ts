import { appType } from '../../config/facts/appType.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { modalShowTry } from '../../core/screen/prompts/busy.ts'
import { dateDiffInDays, dayDelta } from '../../core/time/clock.ts'
import { isCertification } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE, readDay, TAKEN_FROM_SERVER } from '../../elog/changeDay.ts'
import { isSleptOver } from '../../elog/fillEldGaps.ts'
import { isLogInDoubt, noteAnswered } from '../../elog/joinedLog.ts'
import { planJoin } from '../../elog/plans/joinDay.ts'
import { withTap } from '../../elog/plans/joinDuties.ts'
import { byLogDay } from '../../elog/rows/byLogDay.ts'
import type { DayPlan, DayRow } from '../../elog/rows/dayRows.ts'
import { isPartlyHeard, isWaiting } from '../../elog/rows/heard.ts'
import { takeLostAnswer } from '../../elog/serverCopy.ts'
import { text } from '../../i18n/text.ts'
import { duty } from '../../records/log/duty.ts'
import { CERTIFIED, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { storedRows } from './logRow.ts'
import { tellIfUnsigned } from './signedDays.ts'

/** Joins the server's rows to the driver's log, beginning with the newest day, which he needs first. False if a day couldn't be stored. */
export async function mergeLog(driver: number, list: unknown): Promise<boolean> {
  const filed = storedRows(list).flatMap(byLogDay)
  if (filed.length === 0) return true
  for (const day of daysOf(filed)) if (!(await takeLostAnswer(driver, day, ofDay(filed, day)))) return false
  // Begins a day earlier, because a duty may have begun there.
  const firstDay = Math.min(...filed.map(({ logdate }) => dayDelta(logdate, -1)))
  const ownLog = await readDay(firstDay, { lastDay: Number.MAX_SAFE_INTEGER })
  const isInDoubt = isLogInDoubt(driver)
  const plan = isInDoubt ? joinedToOtherPhones(ownLog, filed) : completed
  const unsentSignatures = ownLog.filter((row) => isCertification(row) && !isPartlyHeard(row))
  const days = daysOf(isInDoubt ? [...filed, ...ownLog] : filed).filter((day) => day > firstDay)
  for (const day of days.toSorted((a, b) => b - a)) {
    if (getPeopleID() !== driver) return false
    showProgress(dateDiffInDays(day, Math.max(...days)))
    const copyOfDay = ofDay(filed, day)
    const outcome = await changeDay(day, (rows, agreed) => plan(rows, copyOfDay, agreed), {
      ...TAKEN_FROM_SERVER,
      once: true,
    })
    if (outcome === 'failed') return false
    // The driver has certified the day on one of his phones, which didn't know what the other one adds to it now.
    const isSigned = ofDay([...copyOfDay, ...unsentSignatures], day).some(isCertification)
    if (outcome === 'changed' && isSigned) await tellIfUnsigned(day)
    // The copy has all that a lost answer to an earlier upload could have told.
    if (isInDoubt) await noteAnswered(driver, day)
  }
  return true
}

const daysOf = (rows: NewElogRow[]) => [...new Set(rows.map(({ logdate }) => logdate))]
const ofDay = (rows: NewElogRow[], day: number) => rows.filter(({ logdate }) => logdate === day)

type Plan = (rows: ElogRow[], copy: NewElogRow[], agreed?: DayRow[]) => DayPlan

/**
 * The driver can't have worked on another phone: the copy only fills what this one lacks. A day stays as it is if it has unsent rows, if it is
 * certified, or if the phone slept over it. A completed day that differs from the copy is uploaded again.
 */
const completed: Plan = (rows, copy, agreed) =>
  rows.some((row) => isWaiting(row) || row.status === CERTIFIED) || isSleptOver(copy[0].logdate, rows, agreed)
    ? NO_CHANGE
    : planJoin(rows, copy, { agreed, source: 'own copy' })

function joinedToOtherPhones(ownLog: ElogRow[], filed: NewElogRow[]): Plan {
  const tappedAt = duty.chosenAt
  const known = { log: [...withTap(ownLog, tappedAt), ...filed], now: Date.now(), tappedAt }
  return (rows, copy, agreed) => planJoin(rows, copy, { agreed, ...known, source: 'another phone' })
}

/** Shows the progress to a driver who has to wait for his log. One who has it already works on. */
function showProgress(daysDone: number): void {
  if (logLoading.downloadEldDay === -1) return
  const percent = Math.min(Math.trunc((100 * daysDone) / tuning.LOCAL_DAYS_BACK), 100)
  logLoading.downloadEldDay = percent
  modalShowTry(text('{0} Data Loading - {1}% complete', appType(), percent))
}
