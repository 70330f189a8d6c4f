import { db } from '../config/db.ts'
import { configNumber, storeSettings } from '../config/settings.ts'
import { getLastLAT, getLastLON, getStartDayClockTime, setStartDayClockTime } from '../config/signIn.ts'
import { geoBackgroundMode } from '../core/handset.ts'
import { signal } from '../core/signal.ts'
import { restartBgGeo, startBackgroundLocating, stopBackgroundGetLocation } from '../location/tracker.ts'

/** The driver's working day began or ended, and its rows wait for the server. */
export const dayClocked = signal<'in' | 'out'>()

/** Begins the working day. */
export async function clockDeviceIn(): Promise<void> {
  if (getStartDayClockTime()) return
  setStartDayClockTime(Date.now())
  const clockin = getStartDayClockTime()
  void restartBgGeo()
  startBackgroundLocating('clockDeviceIn')
  await db.write(
    `INSERT INTO clockdaylog (clockin, clockinlatlon, clockoutlatlon)
     SELECT ?, ?, '' WHERE NOT EXISTS (SELECT 1 FROM clockdaylog WHERE clockin = ?)`,
    [clockin, lastPosition(), clockin],
  )
  // After the row: an app that is killed in between begins a new one.
  await storeSettings({ CLOCK_IN_DAY: clockin })
  dayClocked.emit('in')
}

/** Ends the working day, if one runs. */
export async function clockDeviceOut(): Promise<void> {
  if (!getStartDayClockTime()) return
  setStartDayClockTime(0)
  // Off duty the phone still records where the truck is.
  geoBackgroundMode(configNumber('RUN_BACKGROUND_MODE') === 1)
  stopBackgroundGetLocation()
  await storeSettings({ CLOCK_IN_DAY: 0 })
  await closeClock(Date.now())
  dayClocked.emit('out')
}

/** A day that the last run left open, and that isn't worked on, ended with that run. */
export async function closeLeftClock(lastTimeInApp: number): Promise<void> {
  if (!getStartDayClockTime()) await closeClock(lastTimeInApp)
}

const closeClock = (time: number) =>
  db.write('UPDATE clockdaylog SET clockout = max(?, clockin), clockoutlatlon = ? WHERE clockout IS NULL', [
    time,
    lastPosition(),
  ])

const lastPosition = () => `${getLastLAT()}, ${getLastLON()}`
