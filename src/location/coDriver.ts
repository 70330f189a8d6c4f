import { configNumber, noteSettings } from '../config/settings.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { record } from '../core/record.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'
import { engineHeard } from '../records/engine/engineHeard.ts'
import { routeData } from '../records/route/routeData.ts'
import { phoneMotion, saveGPSPoint } from './motionSpeed.ts'
import { getGeolocationCoordinates } from './tracker.ts'

const { after } = ownTimers()

/** Whether the truck's cable talks to this phone. */
export const cableNoticed = signal<'talks' | 'silent'>()

/** Whether the truck's other driver drives, by the carrier: only what is new in its word. `unknown`: it doesn't answer. */
export const colleagueNoticed = signal<'drives' | 'stopped' | 'had stopped' | 'unknown'>()

/** He sits beside the one who drives: what watches the engine ends. */
export const becameCoDriver = signal()

/** When the carrier last said that he doesn't drive, and when it last didn't answer to a doubt. */
const heard = record(() => ({ idleAt: 0, silentAt: 0 }))

/** So late the carrier may still hear that somebody drives who has left the wheel. */
const LATEST_WORD = 10 * MINUTE

/** The earliest moment of which it may speak when it says now that he drives. */
export const colleagueSeenAt = () => Math.max(heard.idleAt, Date.now() - LATEST_WORD)

/** The engine talks to one phone only: to that of its driver. */
const isOldWord = () => colleagueSeenAt() < heard.silentAt && engineHeard() === 'talks'

const DRIVES = 1
const HAS_DRIVEN = 2
/** A phone in the sleeper berth tells no positions, and hears nothing. */
const UNSURE = 3

/** Who goes to work then is the driver, although he sat beside. */
export const hasColleagueDriven = () => configNumber('CO_DRIVER_DRIVES') === HAS_DRIVEN

/**
 * He goes to work beside a colleague who drove when the carrier last answered: the next answer decides. A truck that stands
 * may get none, as the phone tells no positions there.
 */
export async function doubtColleague(): Promise<void> {
  if (!routeData.coDriverNotDriving || configNumber('CO_DRIVER_DRIVES') !== DRIVES) return
  noteSettings({ CO_DRIVER_DRIVES: UNSURE })
  const doubtedAt = Date.now()
  const fix = await getGeolocationCoordinates({ timeoutMs: 20 * SECOND, highAccuracy: true })
  if (fix) saveGPSPoint(fix)
  // In a hall without satellites, the truck is where it was seen last.
  if (phoneMotion(fix ? doubtedAt : doubtedAt - 15 * MINUTE) !== 'stands') return
  after('answer', doubtedAt + MINUTE - Date.now(), () => {
    if (configNumber('CO_DRIVER_DRIVES') !== UNSURE) return
    heard.silentAt = Date.now()
    colleagueNoticed.emit('unknown')
  })
}

/** The driver says himself that he sits beside: that outweighs who drove before. */
export function forgetColleague(): void {
  if (hasColleagueDriven()) noteSettings({ CO_DRIVER_DRIVES: 0 })
}

/**
 * With each answer to a position the carrier says whether the other driver of the truck drives. It goes on saying so for
 * minutes after they have changed seats.
 */
export async function hearOfColleague(drives: boolean): Promise<void> {
  if (!drives) heard.idleAt = Date.now()
  else if (isOldWord()) return
  const known = configNumber('CO_DRIVER_DRIVES')
  if (known !== UNSURE && drives === (known === DRIVES)) return
  noteSettings({ CO_DRIVER_DRIVES: drives ? DRIVES : HAS_DRIVEN })
  const wasBeside = routeData.coDriverNotDriving
  colleagueNoticed.emit(drives ? 'drives' : known === UNSURE ? 'had stopped' : 'stopped')
  if (wasBeside || !routeData.coDriverNotDriving) return
  showToast('CoDriver is driving. Setting to Non-Driver', 'long', 'center')
  await saveEldEdits(`Setting to Non-Driver mode for ${getCurrentLogDate()}. CoDriver is driving.`)
  await storeJobState('forced')
}
