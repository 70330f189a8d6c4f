// The view that an officer reads. Written by roadside/.
import { record } from '../../core/record.ts'

export const roadside = record(() => ({
  /** It is open: it is in English, and nobody dims the screen. */
  startedRecap: false,
  hideEngineLine: false,
  /** Goes into every ELD output file from now on. */
  inspectorMessage: '',
}))
