/*
 * Orders of the carrier's support come as messages that the driver never sees. Each is a line of
 * `commands/processEditFiles.ts`. In a test, `server.commands(code, told)` and `server.asksForChange(time,
 * change)` send one with the next job list.
 *
 * Video calls: `calls/incomingCalls.ts` rings, `calls/ostra.ts` is the call itself. A call that has ended has no
 * `room`: if the driver's camera opens only then, it is switched off at once. In the simulated world the strip's "Office" calls,
 * and the dispatcher is a drawing; a carrier's build bundles the conference server's client library.
 */

import type { Folder } from '../core/folder.ts'
import { commandCame, diagnosticsWished } from '../jobs/sync/wishes.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { followCalls } from './calls/incomingCalls.ts'
import { processEditFiles } from './commands/processEditFiles.ts'
import { sendStoredLiveDiags } from './diagnostics/diagnosticFiles.ts'

export default {
  pages: {
    messages: () => import('./messages/MessagesPage.vue'),
    ticket: () => import('./tickets/TicketPage.vue'),
  },
  listen() {
    settingsApplied.on(followCalls)
    commandCame.on(processEditFiles)
    diagnosticsWished.on(() => void sendStoredLiveDiags())
  },
  start: followCalls,
} satisfies Folder
