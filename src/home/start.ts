import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { reopenLog, returnToToday } from './returnToLog.ts'

export default {
  pages: { acknowledgments: () => import('./AcknowledgmentsPage.vue') },
  loops: [
    [5 * MINUTE, () => notBuilt('checkForNight'), SECOND],
    [MINUTE, returnToToday],
  ],
  startWithDriver: reopenLog,
} satisfies Folder
