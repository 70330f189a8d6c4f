import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { type DiagnosticCode, malfunctionEvent } from './seqEvents.ts'
import { addSeqEvent } from './sequence.ts'

/** Numbers a malfunction or data diagnostic as an event of the ELD. Its text is noted by `saveEldEvent`. */
export async function reportMalfunction(code: DiagnosticCode): Promise<void> {
  await addSeqEvent(malfunctionEvent(code))
  await storeJobState()
}
