/*
 * A warning or a notice of the log page is a row of `page/lines/`; an entry of its menu "More" is a row of
 * `logTools.ts`. `showPanel` opens a panel: its `view` is a `PagePanel` with a title. What the panel must store is
 * stored in `close`, which runs before another day is shown. To show another day, call `showDay`.
 *
 * An edit that the driver waits for passes `once` to `changeDay`, and tells him why nothing changed. What follows his
 * finger on the log graph is drawn in the graph's slot, so that the graph itself isn't drawn again.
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
    // The open panel may hold a note that the driver is typing.
    holdsInMemory(closePanel)
    certificationDue.on(async () => (await import('./certify/certify.ts')).checkSignLog())
  },
} satisfies Folder
