// The view of the log for an officer. Written by roadside/.
import { record } from '../../core/record.ts'

export const roadside = record(() => ({
  /** The view is open. The app speaks English meanwhile, and the screen isn't dimmed. */
  startedRecap: false,
  hideEngineLine: false,
  /** The officer's comment. It goes into every ELD output file from now on. */
  inspectorMessage: '',
}))
