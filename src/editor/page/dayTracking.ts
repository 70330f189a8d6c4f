import { getRouteDetailID } from '../../config/signIn.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { clockOut } from '../../jobs/clock/jobClock.ts'
import { fetchRouteTimes } from '../../jobs/times/routeTimes.ts'
import { bgGeoStart, getBackgroundPoint, startBackgroundLocating } from '../../location/tracker.ts'
import { clockDeviceOut } from '../../recording/day/dayClock.ts'
import { duty } from '../../records/log/duty.ts'
import { stopOf } from '../../records/route/jobList.ts'
import { runBackgroundUpload } from '../../upload/uploadCycle.ts'

const { after } = ownTimers()

const STOPS = 'Your working day ends. Driving is still recorded, and your log stays as it is.'
const STARTS = 'Your phone notes your way and your stops again.'

/** Ends the working day, or begins to follow the driver again. A new day begins when he goes on duty. */
export async function toggleDayClockIn(): Promise<void> {
  if (mustWait()) return
  if (duty.dayClockedIn) {
    if (await agrees('Do you want to stop the Log Tracking?', STOPS, 'STOP TRACKING')) await clockDeviceOut()
    return
  }
  void getBackgroundPoint()
  if (await agrees('Do you want to start the Log Tracking?', STARTS, 'START TRACKING')) await startTracking()
}

/** Asks the driver. `outcome` tells him what a Yes does. */
const agrees = async (question: string, outcome: string, title: string) =>
  (await confirmMessage(`${text(question)} ${text(outcome)}`, title, ['Yes', 'No'])) === 1

async function startTracking(): Promise<void> {
  void bgGeoStart()
  startBackgroundLocating('ClockIn')
  void fetchRouteTimes()
  after('route times once more', 5 * SECOND, () => void fetchRouteTimes())
  // The driver may still be clocked in at a stop that he has left.
  if (stopOf(getRouteDetailID())?.ItemEnd) await clockOut()
  // The second run sends only if the phone had no network at the first one.
  for (const delay of [SECOND, 6.5 * SECOND])
    after(`upload cycle ${delay} ms after the start`, delay, () => void runBackgroundUpload())
}
