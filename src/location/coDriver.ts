import { configNumber, noteSettings } from '../config/settings.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { record } from '../core/record.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'
import { routeData } from '../records/route/routeData.ts'

/** Whether the truck's cable talks to this phone. */
export const cableNoticed = signal<'talks' | 'silent'>()

/** Whether the truck's other driver drives, by the carrier: only what is new in its word. */
export const colleagueNoticed = signal<'drives' | 'stopped' | 'had stopped'>()

/** He sits beside the one who drives: what watches the engine ends. */
export const becameCoDriver = signal()

/** When the carrier last said that he doesn't drive. */
const heard = record(() => ({ idleAt: 0 }))

export const colleagueIdleAt = () => heard.idleAt

const DRIVES = 1
const HAS_DRIVEN = 2
/** A phone in the sleeper berth tells no positions, and hears nothing. */
const UNSURE = 3

/** Who goes to work then is the driver, although he sat beside. */
export const hasColleagueDriven = () => configNumber('CO_DRIVER_DRIVES') === HAS_DRIVEN

/** He goes to work beside a colleague who drove when the carrier last answered: the next answer decides. */
export function doubtColleague(): void {
  const isBesideHim = routeData.coDriverNotDriving && configNumber('CO_DRIVER_DRIVES') === DRIVES
  if (isBesideHim) noteSettings({ CO_DRIVER_DRIVES: UNSURE })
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
  if (known !== UNSURE && drives === (known === DRIVES)) return
  noteSettings({ CO_DRIVER_DRIVES: drives ? DRIVES : HAS_DRIVEN })
  const wasBeside = routeData.coDriverNotDriving
  colleagueNoticed.emit(drives ? 'drives' : known === UNSURE ? 'had stopped' : 'stopped')
  if (wasBeside || !routeData.coDriverNotDriving) return
  showToast('CoDriver is driving. Setting to Non-Driver', 'long', 'center')
  await saveEldEdits(`Setting to Non-Driver mode for ${getCurrentLogDate()}. CoDriver is driving.`)
  await storeJobState('forced')
}
