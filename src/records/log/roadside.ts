// The view that an officer reads. Written by eldfile/ only.
import { record } from '../../core/record.ts'

export const roadside = record(() => ({
  /** It is open. */
  startedRecap: false,
  hideEngineLine: false,
  /** Goes into every ELD output file from now on. */
  inspectorMessage: '',
}))
