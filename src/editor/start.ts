/*
 * A warning or a notice of the log page is a row of `page/lines/`, a tool one of `logTools.ts`. `showPanel`
 * opens a panel: its `view` brings a `PagePanel` with a title, and whatever it must store stands in `close`,
 * which runs before another day shows. Who shows another day there calls `showDay`.
 *
 * Whoever waits for the answer to an edit asks `once`, and tells the driver why nothing changed. What is
 * drawn over the log graph stands in its slot, and reads what moves by itself: the graph is not drawn again
 * for a finger.
 */

import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { certificationDue } from '../recording/popup/dutyGates.ts'
import { closePanel } from './panels.ts'

export default {
  pages: {
    editduty: () => import('./dutyEdit/DutyEditPage.vue'),
    logsnapshots: () => import('./restore/SnapShotPage.vue'),
    elogedit: () => import('./page/LogPage.vue'),
    logchangerequests: () => import('./changes/LogChangeRequestsPage.vue'),
    unassigneddriving: () => import('./unidentified/UnassignedDrivingPage.vue'),
    selectcertdays: () => import('./certify/SelectCertDaysPage.vue'),
  },
  listen() {
    // A note that is being typed.
    holdsInMemory(closePanel)
    certificationDue.on(async () => (await import('./certify/certify.ts')).checkSignLog())
  },
} satisfies Folder
