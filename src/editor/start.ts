import type { Folder } from '../core/folder.ts'
import { certificationDue } from '../recording/popup/dutyGates.ts'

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
    certificationDue.on(async () => (await import('./certify/certify.ts')).checkSignLog())
  },
} satisfies Folder
