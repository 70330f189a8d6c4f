// What the driver did on a day that the app finds without any duty, before it started.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { dutyRow } from '../../elog/rows/dutyRow.ts'
import { UNHEARD } from '../../elog/rows/heard.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { BY_DRIVER, DRIVING, type Duty, RECORDED } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { minuteEnd, presentDuty, tellChange } from '../todaysLog.ts'

const question = record<{ asked?: RaisedPrompt }>(() => ({}))

/** Whoever is at work: the day begins with what he does now, and what he did before is asked. No question holds the log up. */
export async function beginAtWork(): Promise<void> {
  const since = { DAY_BEGUN_UNTOLD: todayMidnight(), CURRENT_DUTY_SINCE: roundLastMin(Date.now()) }
  await storeSettings(since)
  const present = presentDuty()
  await tellChange(present, present)
}

/** Nobody else can know: another prompt, or a restart, only puts the question off. */
export async function askSinceMidnight(): Promise<void> {
  const day = configNumber('DAY_BEGUN_UNTOLD')
  if (day !== todayMidnight()) return
  const driver = getPeopleID()
  question.asked = raisePrompt({
    title: 'LOG IS NOT UP TO DATE',
    msg: 'Your log has not been updated since midnight? What duty status should it be set to?',
    buttons: ['Off Duty', 'Sleeper', 'Driving', 'On Duty'],
  })
  const { button } = await question.asked.answer
  if (driver !== getPeopleID()) return
  if (button === 0) return askSinceMidnight()
  await tellSinceMidnight(day, (button - 1) as Duty)
  await storeSettings({ DAY_BEGUN_UNTOLD: 0 })
}

/** It was the last driver's. */
export const withdrawQuestion = () => question.asked?.withdraw()

/** Up to the day's first duty, if it has one by now. */
export async function tellSinceMidnight(day: number, status: Duty, uploaded = UNHEARD): Promise<void> {
  const told = dutyRow({
    status,
    starttime: day,
    endtime: minuteEnd(),
    city: lastPosition.city,
    state: lastPosition.state,
    assetid: routeData.routeTractorID,
    eventstatus: status === DRIVING ? BY_DRIVER : RECORDED,
  })
  const outcome = await changeDay(day, (rows) => {
    const endtime = Math.min(told.endtime, ...rows.filter(tellsTime).map(({ starttime }) => starttime))
    return endtime > day ? { ...NO_CHANGE, inserts: [{ ...told, endtime, uploaded }] } : NO_CHANGE
  })
  if (outcome !== 'changed') return
  const text = `Updating log from midnight to ${getStatusDesc(status)} at ${formatDate(Date.now(), 5)}`
  await saveEldEdits(text, { type: LOG_EDIT })
}
