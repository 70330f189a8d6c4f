import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { type DiagnosticCode, malfunctionEvent } from './seqEvents.ts'
import { addSeqEvent } from './sequence.ts'

/** Gives a malfunction or data diagnostic its number among the ELD's events. Its text goes to `saveEldEvent`. */
export async function reportMalfunction(code: DiagnosticCode): Promise<void> {
  await addSeqEvent(malfunctionEvent(code))
  await storeJobState()
}
