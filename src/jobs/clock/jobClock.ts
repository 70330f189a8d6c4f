// The time that the driver works on one job. It has nothing to do with his duty status, and never stops the recording of positions,
// which the log needs.

import { isConfigTrue, storeSettingsWith } from '../../config/settings.ts'
import {
  clearJobs,
  getRouteDetailID,
  getScheduleID,
  isSetCurrentJobID,
  setCurrentJobID,
  setRouteDetailID,
  setScheduleID,
  setStartClockTime,
} from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { distance } from '../../core/geometry.ts'
import { callBeep, callVibrate } from '../../core/handset.ts'
import { record } from '../../core/record.ts'
import { hideGeoLocating, showGeoLocating } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { takeFreshPosition } from '../../location/tracker.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer } from '../../records/route/routeData.ts'
import { text } from '../texts.ts'

/** What the clock needs of a stop, copied: a new list may come before the driver has answered. */
export type Job = Pick<RouteItem, 'JobID' | 'JobName' | 'ScheduleID' | 'RouteDetailID' | 'JobLat' | 'JobLon'>

export const jobClocked = signal<'in' | 'out'>()

const state = record(() => ({
  isAsking: false,
  odometerAtStart: null as number | null,
}))

/** Whether the carrier has planned the stop. Those that the phone made have no `ScheduleID`, and no job to clock into. */
export const isJob = ({ ScheduleID }: Pick<RouteItem, 'ScheduleID'>) => ScheduleID !== 0
export const isClockedInto = (job: Pick<RouteItem, 'ScheduleID'>) =>
  isJob(job) && isSetCurrentJobID() && getScheduleID() === job.ScheduleID

export function milesClockedIn(): number | null {
  const now = getCurrentOdometer()
  return now === null || state.odometerAtStart === null ? null : Math.max(0, now - state.odometerAtStart)
}

/** The driver has tapped a job: asks him, and clocks him in or out. True if it did. */
export async function selectJob(job: Job): Promise<boolean> {
  if (state.isAsking) return false
  state.isAsking = true
  try {
    showGeoLocating('GEO Locating')
    await takeFreshPosition()
    hideGeoLocating()
    return await selectJobNow({ ...job })
  } finally {
    state.isAsking = false
  }
}

async function selectJobNow(job: Job): Promise<boolean> {
  if (isClockedInto(job)) return leaveJob()
  if (!isSetCurrentJobID()) {
    noteDistance(job)
    return (await agrees('Do you want to clock in?', 'CLOCK IN')) && clockIn(job)
  }

  if (isConfigTrue('CLOCK_NOTIFICATIONS')) {
    callVibrate(300)
    callBeep(1)
  }
  const present = stopOf(getRouteDetailID())?.JobName ?? `#${getScheduleID()}`
  const question = text(
    'You are clocked into {0}. Do you want to clock out there and into {1}?',
    present,
    job.JobName,
  )
  if (!(await agrees(question, 'CLOCK OUT'))) return false
  noteDistance(job)
  return (await clockOut()) && clockIn(job)
}

/** Asks the driver and clocks him out, even of a job that is no longer on the list. */
export const leaveJob = async () => (await agrees('Do you want to clock out?', 'CLOCK OUT')) && clockOut()

const agrees = async (question: string, title: string) =>
  (await confirmMessage(question, title, ['Yes', 'No'])) === 1

async function clockIn({ JobID, ScheduleID, RouteDetailID }: Job): Promise<boolean> {
  const clockin = wholeSeconds(Date.now())
  const row: Statement = {
    sql: `INSERT INTO clocklog (jobid, scheduleid, routedetailid, clockin, clockinlatlon, clockoutlatlon)
      VALUES ('', ?, ?, ?, ?, '')`,
    values: [ScheduleID, RouteDetailID, clockin, placeText()],
  }
  const stored = await storeSettingsWith([row], {
    CLOCK_IN: clockin,
    SCHEDULE_ID: ScheduleID,
    ROUTEDETAIL_ID: RouteDetailID,
    JOB_ID: JobID,
  })
  if (!stored.ok) return refuse(`Data Error save clockin: ${stored.detail}`)

  setStartClockTime(clockin)
  setCurrentJobID(JobID)
  setScheduleID(ScheduleID)
  setRouteDetailID(RouteDetailID)
  state.odometerAtStart = getCurrentOdometer()
  jobClocked.emit('in')
  return true
}

/** Clocks the driver out. False if the phone couldn't store it: then his time runs on. */
export async function clockOut(): Promise<boolean> {
  if (isDue(lastPosition.at, tuning.freshFor)) await takeFreshPosition()
  const rows: Statement = {
    sql: 'UPDATE clocklog SET clockout = max(?, clockin), clockoutlatlon = ? WHERE clockout IS NULL',
    values: [Date.now(), placeText()],
  }
  const ended = { CLOCK_IN: 0, SCHEDULE_ID: 0, ROUTEDETAIL_ID: 0, JOB_ID: 0 }
  const stored = await storeSettingsWith([rows], ended)
  if (!stored.ok) return refuse(`Data Error save clockout: ${stored.detail}`)

  clearJobs()
  state.odometerAtStart = null
  jobClocked.emit('out')
  return true
}

function refuse(why: string): false {
  deviceLog(why)
  void showMessage(text('work.notStored'), 'NOT STORED', 'Ok')
  return false
}

const placeText = () => `${lastPosition.lat}, ${lastPosition.lon}`

/** Writes into the device log how far the driver was from the job, should anybody ask later. */
function noteDistance({ JobLat, JobLon }: Job): void {
  const { lat, lon } = lastPosition
  const miles = distance(JobLat, JobLon, lat, lon, 'M')
  const distanceFromJob = miles < 10 ? Math.round(miles * 100) / 100 : Math.round(miles)
  deviceLog(
    `Distance ${distanceFromJob}, ${JobLat}, ${JobLon}, ${lat}, ${lon} -- Last Accuracy:${lastPosition.accuracyMeters} -- Max Accuracy:${tuning.worstAccuracy}`,
  )
}
