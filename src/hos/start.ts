/*
 * An hour in `hoursLeft` is undefined while today can't be judged; it is never an old one.
 *
 * A past day is judged by the choices of its time (`rules/earlierChoices.ts`). Where the phone doesn't know
 * them its violations stay all the same: `standingViolations.ts` judges it again by the limit that its text
 * names, and a new exception is switched off there.
 *
 * A certified today keeps its rows, and still tells the hours left.
 */

import { watch } from 'vue'
import { getPeopleID } from '../config/signIn.ts'
import type { Folder } from '../core/folder.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { twoWeeksAgo } from '../core/time/clock.ts'
import { logChanged } from '../elog/changeDay.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { hoursLeft } from '../records/log/hoursLeft.ts'
import { getViolations, judgeWhileUnknown, recalculateViolations, showHours } from './violations.ts'

export default {
  listen() {
    const forget = () => {
      hoursLeft.ruleCountry = undefined
      showHours()
    }
    watch(getPeopleID, forget, { flush: 'sync' })
    logChanged.on(judgeWhileUnknown)
  },
  startWithDriver: judgeWhileUnknown,
  loops: [[5 * MINUTE, () => getViolations(eLogData.currentLogDate)]],
  driverLoops: [[3 * HOUR, () => recalculateViolations(twoWeeksAgo())]],
} satisfies Folder
