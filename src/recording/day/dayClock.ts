import { geoBackgroundMode } from '../../config/backgroundMode.ts'
import { db } from '../../config/db.ts'
import { configNumber, setConfigSettingsStr, storeSettings } from '../../config/settings.ts'
import { getLastLAT, getLastLON, getStartDayClockTime, setStartDayClockTime } from '../../config/signIn.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { restartBgGeo, startBackgroundLocating, stopBackgroundGetLocation } from '../../location/tracker.ts'
import { rightTime } from '../clock/trustedClock.ts'

/** The driver's working day began or ended, and its rows wait for the server. */
export const dayClocked = signal<'in' | 'out'>()

// Each hands all of its writes over at once: those of a clock-out can't fall between those of a clock-in.

/** Begins the working day. */
export async function clockDeviceIn(): Promise<void> {
  if (getStartDayClockTime()) return
  setStartDayClockTime(Date.now())
  void restartBgGeo()
  startBackgroundLocating('clockDeviceIn')
  const position = lastPosition()
  const clockin = Math.floor((await rightTime()) / SECOND) * SECOND
  if (getStartDayClockTime()) setStartDayClockTime(clockin)
  const row = db.write(
    `INSERT INTO clockdaylog (clockin, clockinlatlon, clockoutlatlon)
     SELECT ?, ?, '' WHERE NOT EXISTS (SELECT 1 FROM clockdaylog WHERE clockin = ?)`,
    [clockin, position, clockin],
  )
  // After the row: an app that is killed in between begins a new one.
  await Promise.all([row, storeSettings({ CLOCK_IN_DAY: clockin })])
  dayClocked.emit('in')
}

/** Ends the working day, if one runs. */
export async function clockDeviceOut(): Promise<void> {
  if (!getStartDayClockTime()) return
  setStartDayClockTime(0)
  // Off duty the phone still records where the truck is.
  geoBackgroundMode(configNumber('RUN_BACKGROUND_MODE') === 1)
  stopBackgroundGetLocation()
  const clockout = await rightTime()
  await Promise.all([storeSettings({ CLOCK_IN_DAY: 0 }), closeClock(clockout)])
  dayClocked.emit('out')
}

/** A day that the last run left open, and that isn't worked on, ended with that run. */
export async function closeLeftClock(lastTimeInApp: number): Promise<void> {
  if (getStartDayClockTime()) return
  await Promise.all([setConfigSettingsStr('CLOCK_IN_DAY', 0), closeClock(lastTimeInApp)])
}

const closeClock = (time: number) =>
  db.write('UPDATE clockdaylog SET clockout = max(?, clockin), clockoutlatlon = ? WHERE clockout IS NULL', [
    time,
    lastPosition(),
  ])

const lastPosition = () => `${getLastLAT()}, ${getLastLON()}`
