import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { MINUTE } from '../../core/text/units.ts'
import { calendarOf, instantOf } from '../../core/time/clock.ts'
import { formatDate, timeOfDay } from '../../core/time/dateTexts.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { tellNotStored } from '../../jobs/tellNotStored.ts'
import { queueArrival, uploadArrivals } from '../../jobs/times/arrivalQueue.ts'
import { phone } from '../../platform/phone.ts'
import { type RouteItem, sourcesOf } from '../../records/route/jobList.ts'

/** Whether the driver may enter his arrival by hand. Only at the next source on his way. */
export function editArrival({ RouteDetailID, routeDay }: RouteItem): boolean {
  const sources = sourcesOf(routeDay)
  const place = sources.findIndex((source) => source.RouteDetailID === RouteDetailID)
  if (place < 0 || sources[place].ItemArrive) return false
  return place === 0 || (!sources[place].ForceArrive && sources[place - 1].ItemArrive > 0)
}

/** Asks the driver for the time of his arrival, and sends it. The source shows the time once the carrier has answered. */
export async function selectSourceArrivalTime(source: RouteItem): Promise<void> {
  if (!editArrival(source)) return
  const picked = await phone.dialogs.pickTime(text('Arrival time'), { hour: 0, minute: 0 }).answer
  if (picked === 'cancelled') return
  const at = instantOf({ ...calendarOf(source.routeDay), ...picked })
  const now = Date.now()
  if (at > now) {
    // At 10:04 it says "prior to 10:05": the present minute may be chosen.
    const latest = timeOfDay(now + MINUTE)
    return showMessage(
      text('Cannot use a time in the future. Select a time prior to {0}', latest),
      'BAD TIME',
      'Ok',
    )
  }
  if (!(await queueArrival(source, at))) return tellNotStored()
  void uploadArrivals()
}

/** Removes an arrival that the driver has entered by hand. */
export async function clearForceArrive(source: RouteItem): Promise<void> {
  const { JobName, ScheduleDate } = source
  const question = text('Do you want to remove the manual arrive time for {0}?', JobName)
  if ((await confirmMessage(question, 'REMOVE ARRIVAL', ['Yes', 'No'])) !== 1) return
  if (!(await queueArrival(source, null))) return tellNotStored()
  await saveEldEdits(
    `Remove manual arrival time for ${JobName} on ${formatDate(ScheduleDate, 'MM/DD/YYYY HH:mm')}`,
    { type: AUDIT_NOTE },
  )
  void uploadArrivals()
}
