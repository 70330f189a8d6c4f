/*
 * What the driver changes of today's truck and load goes through `editManifest` (`today/`), which also notes
 * it for the office; a past day's through `declare` (`past/`). Of a past day may wait its manifest, its own route, and what the driver
 * added to certify it: each goes up whole, so whoever changes one changes all, the office too (`dayCorrected`). The phone asks for
 * the office's word before it sends any, and what both had of the day before is kept beside them (`server/lists/ownWords.ts`): so a
 * new run, too, can tell what he has changed, and what the office, or he himself on another phone.
 */

import { watch } from 'vue'
import { followsSnapshot } from '../config/snapshot/loadMemorySnapShot.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import type { Folder } from '../core/folder.ts'
import { pastDaysNamed } from '../jobs/made/nameMadeThings.ts'
import { pastManifests } from '../jobs/vehicle/pastPapers.ts'
import { routeStored } from '../jobs/vehicle/saveRouteDetails.ts'
import { dayBegan } from '../recording/day/midnight.ts'
import { agExemption } from '../records/log/agExemption.ts'
import { dayCorrected } from '../server/lists/daySummaries.ts'
import { tellsWaitingWords } from '../server/lists/ownWords.ts'
import { declare } from './past/declaredDay.ts'
import {
  leftManifest,
  pastManifestsQueue,
  takeUpWaiting,
  tellAgain,
  waitingWords,
} from './past/manifestRow.ts'
import { keepTodaysManifest, updateManifestFromSummary } from './past/missingDays.ts'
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
  queues: [pastManifestsQueue],
  listen() {
    tellsWaitingWords(waitingWords)
    pastManifests.left = leftManifest
    followsSnapshot(takeUpWaiting)
    dayCorrected.on(({ day, correction }) => {
      declare(day, correction)
      // Of a day of which nothing waits, an app that is killed before its next snapshot knows the driver's older word only.
      void storeJobState('forced')
    })
    pastDaysNamed.on(({ days }) => tellAgain(days))
    dayBegan.on(updateManifestFromSummary)
    routeStored.on(keepTodaysManifest)
    // Each position tells the office whether the driver owes a break.
    watch(() => [agExemption.agExempt, agExemption.manualExemption], generateAgExemptStr)
  },
} satisfies Folder
