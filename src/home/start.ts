import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { manifestWished, toolsWished } from '../editor/page/tools.ts'
import { dutyWished } from '../engine/wishes.ts'
import { updateReady } from '../jobs/sync/wishes.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { closeMenus, toggleMenu } from './menus/menus.ts'
import { goToRouteDetails } from './navigation.ts'
import { reopenLog, returnToToday } from './returnToLog.ts'

export default {
  pages: {
    about: () => import('./about/AboutPage.vue'),
    acknowledgments: () => import('./AcknowledgmentsPage.vue'),
    aobrdcert: () => import('./pages/CertificatePage.vue'),
    driversignature: () => import('./pages/LastSignaturePage.vue'),
  },
  listen() {
    dutyWished.on(({ to }) => to === DRIVING && closeMenus())
    toolsWished.on(() => toggleMenu('tools'))
    manifestWished.on(goToRouteDetails)
    updateReady.on(() => notBuilt('checkForAppUpdate'))
  },
  loops: [
    [5 * MINUTE, () => notBuilt('checkForNight'), SECOND],
    [MINUTE, returnToToday],
  ],
  startWithDriver: reopenLog,
} satisfies Folder
