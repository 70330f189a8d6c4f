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
