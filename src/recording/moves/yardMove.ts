import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { duty, IN_YARD_MOVE, NO_MOVE } from '../../records/log/duty.ts'
import { ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { saveManualMove } from './specialMove.ts'

/** In a yard of his route, a driver at work is in a yard move. Outside, only one that he began himself goes on. */
export async function followYard(where: 'in yard' | 'left yard'): Promise<void> {
  if (duty.currentDuty <= SLEEPER) return
  const isInMove = duty.moveType === IN_YARD_MOVE
  if (where === 'in yard') {
    if (routeData.coDriverNotDriving) return
    if (isInMove) Object.assign(duty, { moveTypeAuto: true, manualYardMove: false })
    else await note(setCurrentDuty(ON_DUTY, { inYard: true }))
  } else if (isInMove && !duty.manualYardMove) await note(saveManualMove(NO_MOVE))
}

async function note(change: Promise<unknown>): Promise<void> {
  const text = `SetCurrentDuty: SaveGIS duty set to ${duty.currentDuty}`
  await Promise.all([change, saveEldEdits(text, { type: AUDIT_NOTE })])
}
