import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'

const { after } = ownTimers()

/** The shown log day may be judged otherwise by now. */
export const redrawLogSoon = () => after('log', 2 * SECOND, () => getTruckLogData())
