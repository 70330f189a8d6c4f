import { markRaw } from 'vue'
import { geoBackgroundMode } from '../../config/backgroundMode.ts'
import { configNumber, storeSettingsWith } from '../../config/settings.ts'
import { getPeopleID, getStartDayClockTime, setStartDayClockTime } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { restartBgGeo, startBackgroundLocating, stopBackgroundGetLocation } from '../../location/tracker.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { turns } from '../../platform/turns.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { rightTime } from '../clock/trustedClock.ts'

const { after } = ownTimers()

/** The driver's working day has begun or ended. Its rows wait to be sent. */
export const dayClocked = signal<'in' | 'out'>()

type Entry = { row: Statement; CLOCK_IN_DAY: number }

const clock = record(() => ({ unstored: markRaw([] as Entry[]) }))

const inTurn = turns()

/** Begins the working day, unless one runs. `logged` tells whether the log has taken the new duty: if not, no day begins. */
export async function clockDeviceIn(logged: Promise<boolean> = Promise.resolve(true)): Promise<void> {
  if (getStartDayClockTime()) return
  setStartDayClockTime(Date.now())
  const position = placeText()
  const clockin = Math.floor((await rightTime()) / SECOND) * SECOND
  if (!(await logged)) return setStartDayClockTime(0)
  void restartBgGeo()
  startBackgroundLocating('clockDeviceIn')
  if (getStartDayClockTime()) setStartDayClockTime(clockin)
  await store({
    row: {
      sql: `INSERT INTO clockdaylog (peopleid, clockin, clockinlatlon, clockoutlatlon)
        SELECT ?, ?, ?, '' WHERE NOT EXISTS (SELECT 1 FROM clockdaylog WHERE clockin = ?)`,
      values: [getPeopleID(), clockin, position, clockin],
    },
    CLOCK_IN_DAY: clockin,
  })
  // The driver has gone off duty again while this waited for the log.
  if (!getStartDayClockTime()) await store(closing(await rightTime()))
  dayClocked.emit('in')
}

/** Ends the working day, if one runs. */
export async function clockDeviceOut(): Promise<void> {
  if (!getStartDayClockTime()) return
  setStartDayClockTime(0)
  // The position service goes on off duty. Only the app's own questions for a position end.
  geoBackgroundMode(configNumber('RUN_BACKGROUND_MODE') === 1)
  stopBackgroundGetLocation()
  await store(closing(await rightTime()))
  dayClocked.emit('out')
}

/** The last run may have left a working day open. If the driver isn't at work now, that day ended with that run. */
export async function closeLeftClock(lastTimeInApp: number): Promise<void> {
  if (!getStartDayClockTime()) await store(closing(lastTimeInApp))
}

const closing = (time: number): Entry => ({
  row: {
    sql: 'UPDATE clockdaylog SET clockout = max(?, clockin), clockoutlatlon = ? WHERE clockout IS NULL',
    values: [time, placeText()],
  },
  CLOCK_IN_DAY: 0,
})

const placeText = () => `${lastPosition.lat}, ${lastPosition.lon}`

function store(entry: Entry): Promise<boolean> {
  clock.unstored.push(entry)
  return storeClockedDays()
}

/** Stores the waiting rows in their order, each together with its setting. A full phone is tried again every ten seconds. */
export const storeClockedDays = (): Promise<boolean> =>
  inTurn(async () => {
    for (let next = clock.unstored[0]; next; next = clock.unstored[0]) {
      const { row, CLOCK_IN_DAY } = next
      if (!(await storeSettingsWith([row], { CLOCK_IN_DAY })).ok) {
        after('working days', 10 * SECOND, storeClockedDays)
        return false
      }
      clock.unstored.shift()
    }
    return true
  })
