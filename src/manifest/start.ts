import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { createMissingReportingLocations } from '../jobs/made/reportingLocations.ts'
import { firstRouteCame } from '../jobs/sync/wishes.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { updateManifestFromSummary } from './past/missingDays.ts'

const unscheduledStop = () => import('./sources/stop/UnscheduledStopPage.vue')

export default {
  pages: {
    unscheduledstop: unscheduledStop,
    unscheduledstopag: unscheduledStop,
    unscheduledstopoil: unscheduledStop,
    managelocations: () => import('./sources/locations/ManageLocationsPage.vue'),
    newunscheduledstop: () => import('./sources/locations/NewLocationPage.vue'),
    agexamples: () => import('./sources/wizard/ExamplesPage.vue'),
    agwizard: () => import('./sources/wizard/WizardPage.vue'),
    agmap: () => import('./sources/map/SourcesMapPage.vue'),
    createagmap: () => import('./sources/map/NewSourceMapPage.vue'),
  },
  listen() {
    dayBegan.on(updateManifestFromSummary)
    firstRouteCame.on(() => void createMissingReportingLocations())
  },
  driverLoops: [[30 * MINUTE, () => notBuilt('getAllManifest'), SECOND]],
} satisfies Folder
