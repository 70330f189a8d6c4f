import { configNumber, noteSettings } from '../config/settings.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { record } from '../core/record.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { MINUTE } from '../core/text/units.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'
import { routeData } from '../records/route/routeData.ts'

/** The truck's device has begun to talk to this phone over a cable, or has fallen silent. */
export const cableNoticed = signal<'talks' | 'silent'>()

/**
 * News of the co-driver. `drives`, `stopped`: the carrier says so, and didn't before. `doubted`: the carrier said that he drives, but this
 * phone's driver goes to work now.
 */
export const colleagueNoticed = signal<'drives' | 'stopped' | 'doubted'>()

/** This phone's driver sits beside the one who drives now. Whatever watches the engine for him ends. */
export const becameCoDriver = signal()

/** `idleAt`: when the carrier last said that the co-driver doesn't drive. */
const heard = record(() => ({ idleAt: 0 }))

/** For so long the carrier may go on saying that the co-driver drives, although he has left the wheel. */
const LATEST_WORD = 10 * MINUTE

/** If the carrier says now that the co-driver drives, he may have done so at this time, and have stopped since. */
export const colleagueSeenAt = () => Math.max(heard.idleAt, Date.now() - LATEST_WORD)

const DRIVES = 1
const HAS_DRIVEN = 2
/** Only an older version stored this: the carrier had said that the co-driver drives, and this phone's driver had gone to work. */
const DOUBTED = 3

/** Whether the co-driver has stopped driving. If this phone's driver goes to work then, he drives the truck, although he sat beside. */
export const hasColleagueDriven = () => configNumber('CO_DRIVER_DRIVES') === HAS_DRIVEN

/**
 * Call it when this phone's driver goes to work. The co-driver may have left the wheel although the carrier's last answer says that he
 * drives: it answers only to positions, and a truck that stands sends none.
 */
export function doubtColleague(): void {
  if (routeData.coDriverNotDriving && configNumber('CO_DRIVER_DRIVES') === DRIVES)
    colleagueNoticed.emit('doubted')
}

/** Call it when the driver says himself that he sits beside. That counts, whoever drove before. */
export function forgetColleague(): void {
  if (hasColleagueDriven()) noteSettings({ CO_DRIVER_DRIVES: 0 })
}

/**
 * Takes in what the carrier says of the co-driver with each answer to a position. It goes on saying that he drives for minutes after the
 * two have changed seats.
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
