import { watch } from 'vue'
import { getPeopleID } from '../config/signIn.ts'
import type { Folder } from '../core/folder.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { twoWeeksAgo } from '../core/time/clock.ts'
import { logChanged } from '../elog/changeDay.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { getViolations, judgeWhileUnknown, recalculateViolations, showHours } from './violations.ts'

export default {
  listen() {
    watch(getPeopleID, () => showHours(), { flush: 'sync' })
    logChanged.on(judgeWhileUnknown)
  },
  startWithDriver: judgeWhileUnknown,
  loops: [[5 * MINUTE, () => getViolations(eLogData.currentLogDate)]],
  driverLoops: [[3 * HOUR, () => recalculateViolations(twoWeeksAgo())]],
} satisfies Folder
