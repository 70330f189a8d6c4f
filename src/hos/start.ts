/*
 * While today can't be judged, its hours in `hoursLeft` are undefined. They are never old ones.
 *
 * A past day is judged by the choices of its time (`rules/earlierChoices.ts`). A new phone doesn't know those, and
 * judges it by the present ones. Where the log can't tell any more whether a rule was broken, as it lacks the days
 * before, the violations that it holds stand (`storedFindings`).
 *
 * Once the driver has certified today, judging it changes none of its rows, but still shows his hours left.
 */

import { watch } from 'vue'
import { getPeopleID } from '../config/signIn.ts'
import type { Folder } from '../core/folder.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { todayMidnight, twoWeeksAgo } from '../core/time/clock.ts'
import { logChanged } from '../elog/changeDay.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { hoursLeft } from '../records/log/hoursLeft.ts'
import { getViolations, judgeSoon, recalculateViolations, showHours } from './violations.ts'

export default {
  listen() {
    const forget = () => {
      hoursLeft.ruleCountry = undefined
      showHours()
    }
    watch(getPeopleID, forget, { flush: 'sync' })
    logChanged.on(({ day, isNews }) => {
      judgeSoon()
      if (isNews && day < todayMidnight()) void recalculateViolations(day)
    })
  },
  startWithDriver: judgeSoon,
  loops: [[5 * MINUTE, () => getViolations(eLogData.currentLogDate)]],
  driverLoops: [[3 * HOUR, () => recalculateViolations(twoWeeksAgo())]],
} satisfies Folder
