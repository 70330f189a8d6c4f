import { configNumber, noteSettings } from '../config/settings.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { record } from '../core/record.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { MINUTE } from '../core/text/units.ts'
import { isDue } from '../core/time/timeSince.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'
import { routeData } from '../records/route/routeData.ts'

/** The truck's device has begun to talk to this phone over a cable, or has fallen silent. */
export const cableNoticed = signal<'talks' | 'silent'>()

/** The carrier says that the co-driver drives, or has stopped, and didn't say so before. */
export const colleagueNoticed = signal<'drives' | 'stopped'>()

/** This phone's driver sits beside the one who drives now. Whatever watches the engine for him ends. */
export const becameCoDriver = signal()

/**
 * `at`: when the carrier last answered. `idleAt`: when it last said that the co-driver doesn't drive. `driver`: the co-driver of whom it once
 * said that he does. `drivesSince`: since when, if it has gone on saying so.
 */
const heard = record(() => ({ at: 0, idleAt: 0, driver: -1, drivesSince: 0 }))

/** Since when the truck rolls; 0 if it stood when it was `seenAt` last. */
const truck = record(() => ({ setOffAt: 0, seenAt: 0 }))

/** Call it every 30 seconds. */
export function followTruck(rolls: boolean): void {
  const before = isDue(truck.seenAt, MINUTE) ? 0 : truck.setOffAt
  Object.assign(truck, { setOffAt: rolls ? before || Date.now() : 0, seenAt: Date.now() })
}

/** For so long the carrier may go on saying that the co-driver drives, although he has left the wheel. */
const LATEST_WORD = 10 * MINUTE

/** Since when the co-driver drives. The carrier says so until it hears that he has stopped: for hours, if his phone sleeps. */
export const colleagueDrivesSince = () => heard.drivesSince

/** The carrier goes on saying that the co-driver drives. */
export const isColleagueDriving = () => heard.drivesSince > 0 && !isDue(heard.at, 2 * MINUTE)

/** The carrier has answered within the last minutes, and knows this co-driver: it tells who drives. */
export const isColleagueFollowed = () =>
  heard.driver === routeData.routeCoDriverID && !isDue(heard.at, LATEST_WORD / 2)

/** The carrier has just said so. Of a co-driver who keeps his log elsewhere, it always says that he doesn't drive: that isn't enough. */
export const hasColleagueStopped = () => isColleagueFollowed() && !heard.drivesSince

/**
 * Takes in what the carrier says of the co-driver with each answer to a position. It goes on saying that he drives for minutes after the
 * two have changed seats.
 */
export async function hearOfColleague(drives: boolean): Promise<void> {
  heard.at = Date.now()
  if (!drives) heard.idleAt = heard.at
  if (drives === (configNumber('CO_DRIVER_DRIVES') === 1)) return
  heard.driver = routeData.routeCoDriverID
  // Nobody changes seats on the way, and the carrier may hear late of this drive.
  const since = truck.setOffAt || Math.max(heard.idleAt, Date.now() - LATEST_WORD)
  heard.drivesSince = drives ? since : 0
  noteSettings({ CO_DRIVER_DRIVES: drives ? 1 : 0 })
  const wasBeside = routeData.coDriverNotDriving
  colleagueNoticed.emit(drives ? 'drives' : 'stopped')
  if (wasBeside || !routeData.coDriverNotDriving) return
  showToast('CoDriver is driving. Setting to Non-Driver', 'long', 'center')
  await saveEldEdits(`Setting to Non-Driver mode for ${getCurrentLogDate()}. CoDriver is driving.`)
  await storeJobState('forced')
}
