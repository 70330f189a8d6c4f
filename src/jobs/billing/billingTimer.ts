import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { billingTimer } from '../../records/route/billingTimer.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import type { JobratelogRow } from '../../records/rows/route/jobratelog.ts'
import { uploadJobRateLog } from './rateLog.ts'

/** After a start: a timer that ran when the app ended runs on. */
export async function bringBackBillingTimer(): Promise<void> {
  const [running] = await db.read<JobratelogRow>(
    'SELECT rateid, starttimer FROM jobratelog WHERE stoptimer IS NULL ORDER BY starttimer LIMIT 1',
  )
  billingTimer.startTimer = running?.starttimer ?? 0
  billingTimer.jobRateID = running?.rateid ?? 0
}

/** False if the phone couldn't store it: then no timer runs. */
export async function startTimer(): Promise<boolean> {
  const startedAt = Date.now()
  const stored = await db.write(
    'INSERT INTO jobratelog (peopleid, rateid, starttimer, startlat, startlon) VALUES (?, ?, ?, ?, ?)',
    [getPeopleID(), billingTimer.jobRateID, startedAt, lastPosition.lat, lastPosition.lon],
  )
  deviceLog(stored.ok ? 'Done insert jobratelog rec' : `Data Error save jobratelog: ${stored.detail}`)
  if (stored.ok) settle(startedAt)
  return stored.ok
}

/** Stops the running timer, whatever its rate. False if the phone couldn't store it: then the timer runs on. */
export async function stopTimer(): Promise<boolean> {
  const stored = await db.write(
    'UPDATE jobratelog SET stoptimer = max(?, starttimer), stoplat = ?, stoplon = ? WHERE stoptimer IS NULL',
    [Date.now(), lastPosition.lat, lastPosition.lon],
  )
  deviceLog(stored.ok ? 'Done update jobratelog rec' : `Data Error update jobratelog: ${stored.detail}`)
  if (stored.ok) settle(0)
  return stored.ok
}

function settle(startedAt: number): void {
  billingTimer.startTimer = startedAt
  void storeJobState()
  void uploadJobRateLog()
}
