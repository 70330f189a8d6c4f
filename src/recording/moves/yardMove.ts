import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { duty } from '../../records/log/duty.ts'
import { become } from '../dutyChange.ts'

/** The truck has come into a yard of the route, or has left it. */
export async function followYard(yard: 'in yard' | 'left yard'): Promise<void> {
  const { currentDuty, moveType } = duty
  const change = become({ yard })
  if (duty.currentDuty === currentDuty && duty.moveType === moveType) return
  await saveEldEdits(`SetCurrentDuty: SaveGIS duty set to ${duty.currentDuty}`, { type: AUDIT_NOTE })
  await change
}
