import { configNumber } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { DAY_UNIX } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { isDue } from '../core/time/timeSince.ts'
import { saveEldEvent } from '../elog/events/eldEvents.ts'
import { reportMalfunction } from '../elog/events/reportMalfunction.ts'
import { uploads } from '../records/carrier/uploads.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { unsentDays } from './log/logDays.ts'

const FULL = 14

const BLUE = '#4a89ec'
const YELLOW = '#f5e14c'
const RED = '#e9573f'

/** For the home page: since when the server hasn't had the whole log. 14 days fill the gauge. */
export function uploadGauge(now = Date.now()) {
  const since = Math.max(0, now - uploads.lastFullUpload)
  const daysRemaining = Math.min(Math.floor(since / DAY_UNIX), FULL)
  return {
    daysRemaining,
    daysRemainBackgroundColor: colorOf(daysRemaining),
  }
}

function colorOf(days: number): string {
  if (days < 4) return BLUE
  return days > 7 ? RED : YELLOW
}

/**
 * Notes whether the server has the log up to yesterday. If it hasn't for too long, the log gets a diagnostic event, and later a
 * malfunction.
 */
export async function updatePendingUpload(): Promise<void> {
  const driver = getPeopleID()
  if (driver <= 0) return
  const days = await unsentDays(driver, todayMidnight())
  if (driver !== getPeopleID()) return
  if (days?.length === 0) uploads.lastFullUpload = Date.now()
  if (uploads.lastFullUpload > 0) reportOldUpload(Date.now() - uploads.lastFullUpload)
}

function reportOldUpload(age: number): void {
  const now = Date.now()
  const period = configNumber('SERVER_STATUS_CHECK')
  if (age > period && isDue(malfunctions.lastDataTxReport, period)) {
    malfunctions.lastDataTxReport = now
    report('Data transfer data diagnostic event', '4', period)
  }
  if (age > 3 * period && isDue(malfunctions.lastDataTxMalfunctionReport, period)) {
    malfunctions.lastDataTxMalfunctionReport = now
    report('Data transfer compliance malfunction', 'S', period)
  }
}

function report(text: string, eventCode: '4' | 'S', freq: number): void {
  void reportMalfunction(eventCode)
  void saveEldEvent(text, { eventCode, freq })
}
