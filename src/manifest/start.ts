/*
 * What the driver changes of today's truck and load goes through `editManifest` (`today/`), which also notes it for the office; a past day's
 * through its page (`past/`). What becomes of either, `papers/start.ts` tells.
 */

import { watch } from 'vue'
import type { Folder } from '../core/folder.ts'
import { agExemption } from '../records/log/agExemption.ts'
import { generateAgExemptStr } from './sources/agExemptText.ts'

const manifestOfToday = () => import('./today/ManifestPage.vue')
const unscheduledStop = () => import('./sources/stop/UnscheduledStopPage.vue')

export default {
  pages: {
    routedetails: manifestOfToday,
    'routedetails-lite': manifestOfToday,
    manifestupdate: () => import('./past/PastManifestPage.vue'),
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
    // Each position tells the office whether the driver owes a break.
    watch(() => [agExemption.agExempt, agExemption.manualExemption], generateAgExemptStr)
  },
} satisfies Folder
