import { configNumber } from '../../config/settings.ts'
import { getLastCity, getLastState } from '../../config/signIn.ts'
import { todayMidnight } from '../../core/clock.ts'
import { formatDate } from '../../core/dateTexts.ts'
import { raisePrompt } from '../../core/screen/prompt.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { dutyRow } from '../../elog/rows/dutyRow.ts'
import { duty } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, type Duty, RECORDED, SLEEPER } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/work/routeData.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { minuteEnd } from '../todaysLog.ts'

let beginning: Promise<void> | undefined

/** Resolves once today's log has a duty row. A day that the app finds without one is filled from midnight. */
export function isTodayReady(): Promise<void> {
  if (duty.todayIsReady) return Promise.resolve()
  beginning ??= beginToday().finally(() => {
    beginning = undefined
  })
  return beginning
}

async function beginToday(): Promise<void> {
  if (isClockBehind()) return
  const isInspected = configNumber('CURRENTLY_IN_INSPECT_MODE') > 0
  if (!isInspected && !(await readDay(todayMidnight())).some(isDutyRow)) await tellSinceMidnight()
  duty.todayIsReady = true
}

async function tellSinceMidnight(): Promise<void> {
  const status = duty.startAppDuty > SLEEPER ? await askSinceMidnight() : duty.startAppDuty
  const row = dutyRow({
    status,
    starttime: todayMidnight(),
    endtime: minuteEnd(),
    city: getLastCity(),
    state: getLastState(),
    assetid: routeData.routeTractorID,
    eventstatus: status === DRIVING ? BY_DRIVER : RECORDED,
  })
  // The server's rows may have come while the driver thought.
  const outcome = await changeDay(row.logdate, (rows) =>
    rows.some(isDutyRow) ? NO_CHANGE : { ...NO_CHANGE, inserts: [row] },
  )
  if (outcome !== 'changed') return
  const text = `Updating log from midnight to duty status ${status + 1} at ${formatDate(Date.now(), 5)}`
  await saveEldEdits(text, { type: LOG_EDIT })
}

/** Nobody else can know: another prompt only puts the question off. */
async function askSinceMidnight(): Promise<Duty> {
  const { button } = await raisePrompt({
    title: 'LOG IS NOT UP TO DATE',
    msg: 'Your log has not been updated since midnight? What duty status should it be set to?',
    buttons: ['Off Duty', 'Sleeper', 'Driving', 'On Duty'],
  }).answer
  return button > 0 ? ((button - 1) as Duty) : askSinceMidnight()
}
