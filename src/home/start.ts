/*
 * Whatever the driver must know now is a row of `panels/mustKnow.ts`, the most important first. A tap on it opens the page
 * where he can settle it. `HomeFrame`, `DutyView`, `DutyBadge` and `HoursView` also draw the picture that is shown while the
 * app starts (`start/glance/`), so they take all that they show as props.
 */

import { watch } from 'vue'
import { isConfigTrue } from '../config/settings.ts'
import { snapshotRestored } from '../config/snapshot/loadMemorySnapShot.ts'
import type { Folder } from '../core/folder.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { manifestWished, toolsWished } from '../editor/page/tools/tools.ts'
import { dutyWished } from '../engine/wishes.ts'
import { bannersCame, updateReady } from '../jobs/sync/wishes.ts'
import { hideHint } from '../link_wifi_ble/screens/pluginTrouble.ts'
import { display } from '../records/app/display.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { roadside } from '../records/log/roadside.ts'
import { startBanner } from './banner/rotation.ts'
import { closeMenus, toggleMenu } from './menus/menus.ts'
import { goToRouteDetails } from './navigation.ts'
import { checkForNight } from './night/night.ts'
import { reopenLog, returnToToday } from './returnToLog.ts'
import { checkForAppUpdate, demandUpdate } from './update/appUpdate.ts'

export default {
  pages: {
    banner: () => import('./banner/BannerPage.vue'),
    map: () => import('./truckMap/TruckMapPage.vue'),
    about: () => import('./about/AboutPage.vue'),
    acknowledgments: () => import('./AcknowledgmentsPage.vue'),
    aobrdcert: () => import('./pages/CertificatePage.vue'),
    driversignature: () => import('./pages/LastSignaturePage.vue'),
    sync: () => import('./pages/SyncPage.vue'),
    test: () => import('./testScreens/RecordDumpPage.vue'),
    test2: () => import('./testScreens/EngineLinkTestPage.vue'),
    trainingvideo: () => import('./pages/TrainingVideosPage.vue'),
    weblinks: () => import('./pages/WebLinksPage.vue'),
  },
  listen() {
    dutyWished.on(({ to }) => to === DRIVING && closeMenus())
    toolsWished.on(() => toggleMenu('tools'))
    manifestWished.on(goToRouteDetails)
    updateReady.on(checkForAppUpdate)
    bannersCame.on(startBanner)
    snapshotRestored.on(startBanner)
    // The hint tells where to find help with the engine device. By the end of a drive the driver has seen it.
    watch(
      () => duty.currentDuty,
      (_, before) => before === DRIVING && hideHint(),
    )
    watch(() => [roadside.startedRecap, isConfigTrue('AUTO_NIGHT_DETECT'), display.dimLevel], checkForNight)
  },
  loops: [
    [5 * MINUTE, checkForNight, SECOND],
    [MINUTE, returnToToday],
  ],
  startWithDriver: reopenLog,
  driverLoops: [[5 * MINUTE, demandUpdate, MINUTE]],
} satisfies Folder
