import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayLength, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { readDay } from '../../elog/changeDay.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { updateElog } from '../../recording/minute/minuteUpdate.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { askForInformation } from '../certify/askForInformation.ts'
import { askForOfficial, official } from './official.ts'

const { after, isRunning } = ownTimers()

export type DutyToEdit = { startTime: number; endTime: number; city?: string; state?: string }

const SECOND_TAP = 'a second tap on the same duty'
const QUARTER = 15 * MINUTE

/** Opens the duty editor for a row of the shown day, or for the time on which the driver held his finger. */
export async function editDutyStatus({ startTime, endTime, city, state }: DutyToEdit): Promise<void> {
  if (eLogData.logIsSigned || isRunning(SECOND_TAP)) return
  after(SECOND_TAP, 3 * SECOND, () => undefined)
  if (mustWait()) return

  const day = currentLogDate()
  official.base64Image = ''
  if (isDateAOBRD(day) && !(await askForOfficial())) return
  if (await lacksTruck(day)) return askForInformation(day, { truck: true })
  await pushPage('editduty', { startTime, endTime, city: city?.trim() ?? '', state: state?.trim() ?? '' })
}

/** The list may show the present duty until 10:31 when it is 10:33 already. The driver edits it as it is now. */
export async function editShownDuty(shown: DutyToEdit): Promise<void> {
  const day = currentLogDate()
  if (day === todayMidnight()) await updateElog()
  const row = (await readDay(day)).find((row) => isDutyRow(row) && row.starttime === shown.startTime)
  await editDutyStatus({ ...shown, endTime: Math.max(shown.endTime, row?.endtime ?? 0) })
}

/** If the driver has driven on that day, he must name his truck before he edits. */
async function lacksTruck(day: number): Promise<boolean> {
  const summary = summaryOf(day)
  if (!summary || summary.RouteTractorID > 0) return false
  return (await readDay(day)).some(({ status }) => status === DRIVING)
}

/** Opens the duty editor for the first gap of the shown day. */
export async function editMissingDuty(): Promise<void> {
  const [untold] = untoldTimes(eLogData.items, currentLogDate())
  if (untold && eLogData.logIsSigned) await tellUnstored('locked', 'edit')
  else if (untold) await editDutyStatus(untold)
}

/**
 * The duty, or the gap, on which the driver holds his finger, rounded to the quarter hour. `share`: the finger's place, from 0
 * at the left of the graph to 1 at its right. In the future: the whole day.
 */
export function pressedDuty(duties: DutyToEdit[], day: number, share: number): DutyToEdit {
  const length = dayLength(day)
  const time = day + Math.floor((share * length) / QUARTER) * QUARTER
  const stretches = [...duties, ...untoldTimes(duties, day)].sort((a, b) => a.startTime - b.startTime)
  const pressed = stretches.findLast(({ startTime, endTime }) => startTime <= time && time <= endTime)
  return pressed ?? { startTime: day, endTime: day + length }
}

function untoldTimes(duties: DutyToEdit[], day: number): DutyToEdit[] {
  const begins = [...duties.map(({ startTime }) => startTime), Math.min(day + dayLength(day), Date.now())]
  const ends = [day, ...duties.map(({ endTime }) => endTime)]
  return ends
    .map((startTime, index) => ({ startTime, endTime: begins[index] }))
    .filter(({ startTime, endTime }) => startTime < endTime)
}
