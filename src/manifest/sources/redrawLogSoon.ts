import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'

const { after } = ownTimers()

/** Call after the sources may have changed: by the new ones, the shown day may have other violations. */
export const redrawLogSoon = () => after('log', 2 * SECOND, () => getTruckLogData())
