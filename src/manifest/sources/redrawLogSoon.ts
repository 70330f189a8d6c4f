import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'

const { after } = ownTimers()

/** Call it when the sources may have changed: the shown day may then have other violations. */
export const redrawLogSoon = () => after('log', 2 * SECOND, () => getTruckLogData())
