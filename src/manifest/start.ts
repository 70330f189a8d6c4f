/*
 * The manifest names the truck, the trailer, the co-driver and the load of a day. When the driver changes today's, call
 * `editManifest` (`today/`): it stores the change, and notes it for the office. A past day's is changed only on its own
 * page (`past/`). How changes of the driver and of the office are joined and sent, `papers/start.ts` tells.
 *
 * `sources/` is for farm drivers and others whose rules depend on places: the agriculture exemption holds within 150 air
 * miles of a source, the farm where a load was taken on.
 */

import { watch } from 'vue'
import type { Folder } from '../core/folder.ts'
import { agExemption } from '../records/log/agExemption.ts'
import { exemptionText } from './sources/agExemptText.ts'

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
    // Also without an open page: with each position the office is told whether the driver owes a break.
    watch(() => [agExemption.agExempt, agExemption.manualExemption], exemptionText)
  },
} satisfies Folder
