import { configNumber, noteSettings } from '../config/settings.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { record } from '../core/record.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { MINUTE } from '../core/text/units.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'
import { routeData } from '../records/route/routeData.ts'

/** Whether the truck's cable talks to this phone. */
export const cableNoticed = signal<'talks' | 'silent'>()

/** Whether the truck's other driver drives, by the carrier: only what is new in its word. `doubted`: this one goes to work. */
export const colleagueNoticed = signal<'drives' | 'stopped' | 'doubted'>()

/** He sits beside the one who drives: what watches the engine ends. */
export const becameCoDriver = signal()

/** When the carrier last said that he doesn't drive. */
const heard = record(() => ({ idleAt: 0 }))

/** So late the carrier may still hear that somebody drives who has left the wheel. */
const LATEST_WORD = 10 * MINUTE

/** The earliest moment of which it may speak when it says now that he drives. */
export const colleagueSeenAt = () => Math.max(heard.idleAt, Date.now() - LATEST_WORD)

const DRIVES = 1
const HAS_DRIVEN = 2
/** By an older version: he drove, and perhaps no more. */
const DOUBTED = 3

/** Who goes to work then is the driver, although he sat beside. */
export const hasColleagueDriven = () => configNumber('CO_DRIVER_DRIVES') === HAS_DRIVEN

/** He goes to work beside a colleague who drove when the carrier last answered. It answers to positions, and a truck that stands tells none. */
export function doubtColleague(): void {
  if (routeData.coDriverNotDriving && configNumber('CO_DRIVER_DRIVES') === DRIVES)
    colleagueNoticed.emit('doubted')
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
  const known = configNumber('CO_DRIVER_DRIVES')
  if (drives === (known === DRIVES || known === DOUBTED)) return
  noteSettings({ CO_DRIVER_DRIVES: drives ? DRIVES : HAS_DRIVEN })
  const wasBeside = routeData.coDriverNotDriving
  colleagueNoticed.emit(drives ? 'drives' : 'stopped')
  if (wasBeside || !routeData.coDriverNotDriving) return
  showToast('CoDriver is driving. Setting to Non-Driver', 'long', 'center')
  await saveEldEdits(`Setting to Non-Driver mode for ${getCurrentLogDate()}. CoDriver is driving.`)
  await storeJobState('forced')
}
