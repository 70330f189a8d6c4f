import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { showToast } from '../core/screen/prompts/messages.ts'
import { signal } from '../core/signal.ts'
import { getCurrentLogDate } from '../elog/day/shownDay.ts'
import { saveEldEdits } from '../elog/events/eldEvents.ts'
import { setSpecialExemption } from '../elog/specialExemption.ts'
import { routeData } from '../records/route/routeData.ts'

/** This phone's driver sits beside the one who drives: what watches the engine and his special move end. */
export const becameCoDriver = signal()

export function becomeCoDriver(): void {
  routeData.coDriverNotDriving = true
  setSpecialExemption(false)
  becameCoDriver.emit()
}

/** The carrier says that the other driver of the truck drives. */
export async function saveCoDriverDriving(): Promise<void> {
  showToast('CoDriver is driving. Setting to Non-Driver', 'long', 'center')
  becomeCoDriver()
  await saveEldEdits(`Setting to Non-Driver mode for ${getCurrentLogDate()}. CoDriver is driving.`)
  await storeJobState('forced')
}
