import { registerQueues } from '../core/queues.ts'
import { setDayKnowledge } from '../elog/day/shownDay.ts'
import { isExemptDay } from '../hos/exemptions/exemptDay.ts'
import { isInsideNonCDL150, isInsideShortHaul100 } from '../hos/exemptions/exemptions.ts'
import { getCountryForTime } from '../location/track/pointList.ts'
import { FOLDERS } from './folders.ts'

/**
 * Each folder listens to the folders below it in its own `start.ts`. Here stands only what takes several folders to
 * answer.
 */
export function connectParts(): void {
  setDayKnowledge({
    countryAt: getCountryForTime,
    isInsideShortHaul100,
    isInsideNonCDL150,
    isExemptDay,
  })
  for (const { queues = [] } of FOLDERS) registerQueues(queues)
  for (const folder of FOLDERS) folder.listen?.()
}
