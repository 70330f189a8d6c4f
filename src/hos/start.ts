import { twoWeeksAgo } from '../core/clock.ts'
import type { Folder } from '../core/folder.ts'
import { HOUR, MINUTE } from '../core/units.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { getViolations, recalculateViolations } from './violations.ts'

export default {
  loops: [['violations of the shown day', 5 * MINUTE, () => getViolations(eLogData.currentLogDate)]],
  driverLoops: [['violations of two weeks', 3 * HOUR, () => recalculateViolations(twoWeeksAgo())]],
} satisfies Folder
