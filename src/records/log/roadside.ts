// The view that an officer reads. Written by roadside/; that it is about to come back, by home/.
import { watch } from 'vue'
import { record } from '../../core/record.ts'

export const roadside = record(() => ({
  /** It is open: it is in English, and nobody dims the screen. */
  startedRecap: false,
  hideEngineLine: false,
  /** The driver has opened it without a lock: its end needs no code. */
  skippingInspectUnlockCode: false,
  /** The one that the driver read as he locked it; empty after a restart. */
  unlockCode1: '',
  /** The app ended while it was locked, and it comes back in a moment: until then nothing else can be touched. */
  showInspectionMode: false,
  /** Goes into every ELD output file from now on. */
  inspectorMessage: '',
}))

/** Nobody but the driver may change his log, nor answer for him. */
export const isWithOfficer = () => roadside.startedRecap || roadside.showInspectionMode

/** Resolves when the driver holds his phone; as a rule at once. */
export const driverHasPhone = (): Promise<void> =>
  new Promise((resolve) => {
    if (isWithOfficer()) watch(isWithOfficer, () => resolve(), { once: true, flush: 'sync' })
    else resolve()
  })
