import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { IDLING } from '../../records/rows/engine/enginetrans.ts'
import { engineRow, storeTransition } from '../engineRows.ts'
import { updateOdometerFromHistory } from './logFromHistory.ts'
import { processRelativeTimeStamps } from './relativeTimes.ts'

const { after } = ownTimers()

const PAST_DAYS = 14

/** How many days ago the past day was that is corrected next. */
const turn = record(() => ({ updateOdometerFromHistoryCnt: 1 }))

/**
 * Corrects the logs of yesterday, today and two more past days by the engine's records. What the device remembers of an evening may come only the
 * next morning. While the driver uses the app, the log stays as it is.
 */
export async function keepUpHistory(): Promise<void> {
  noteIdling()
  await processRelativeTimeStamps()
  if (!isDue(motion.lastUserTap, MINUTE)) return
  after('a past day', 15 * SECOND, updatePastDay)
  after('another past day', 30 * SECOND, updatePastDay)
  await updateOdometerFromHistory(dayDelta(todayMidnight(), -1), todayMidnight())
}

function updatePastDay(): void {
  const daysBack = turn.updateOdometerFromHistoryCnt
  turn.updateOdometerFromHistoryCnt = (daysBack % PAST_DAYS) + 1
  void updateOdometerFromHistory(dayDelta(todayMidnight(), -daysBack))
}

function noteIdling(): void {
  const { ignitionOn, lastTruckSpeed } = obdData
  if (!ignitionOn || !speedBroadcasting() || lastTruckSpeed >= 5) return
  void storeTransition({ ...engineRow(Date.now()), type: IDLING, histtime: null, speed: lastTruckSpeed })
}
