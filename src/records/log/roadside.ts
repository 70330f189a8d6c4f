// The view that an officer reads. Written by roadside/ only; that it is about to come back also by home/.
import { record } from '../../core/record.ts'

export const roadside = record(() => ({
  /** It is open: it is in English, and nobody dims the screen. */
  startedRecap: false,
  hideEngineLine: false,
  /** The driver has opened it without a lock: its end needs no code. */
  skippingInspectUnlockCode: false,
  /** The app ended while it was locked, and it comes back in a moment: until then nothing else can be touched. */
  showInspectionMode: false,
  /** Goes into every ELD output file from now on. */
  inspectorMessage: '',
}))
