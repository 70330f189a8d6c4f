import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { updateManifestFromSummary } from './past/missingDays.ts'

export default {
  listen: () => void dayBegan.on(updateManifestFromSummary),
  driverLoops: [[30 * MINUTE, () => notBuilt('getAllManifest'), SECOND]],
} satisfies Folder
