import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'

/** Where this phone's driver sits, as the carrier or the truck's cable tells it. */
export const seatNoticed = signal<'wheel' | 'beside'>()

/** He sits beside the one who drives: what watches the engine ends. */
export const becameCoDriver = signal()

/** The carrier says that the other driver of the truck drives. */
export async function saveCoDriverDriving(): Promise<void> {
  showToast('CoDriver is driving. Setting to Non-Driver', 'long', 'center')
  seatNoticed.emit('beside')
  await saveEldEdits(`Setting to Non-Driver mode for ${getCurrentLogDate()}. CoDriver is driving.`)
  await storeJobState('forced')
}
