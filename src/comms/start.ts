/*
 * What the carrier's support orders comes hidden in messages, and is a line of
 * `commands/processEditFiles.ts`; in a test `server.commands(code, told)` and `server.asksForChange(time,
 * change)` send it with the next job list.
 *
 * `calls/incomingCalls.ts` rings, `ostra.ts` is the call itself: what arrives for a chat without a `room`
 * came too late, and is released. On a desk the office strip calls, and the dispatcher is drawn; a build
 * bundles the conference server's own client library.
 */

import type { Folder } from '../core/folder.ts'
import { commandCame, diagnosticsWished } from '../jobs/sync/wishes.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startJitsi } from './calls/incomingCalls.ts'
import { processEditFiles } from './commands/processEditFiles.ts'
import { sendStoredLiveDiags } from './diagnostics/diagnosticFiles.ts'
import { followRead, recallUnread } from './messages/unopened.ts'

export default {
  pages: {
    messages: () => import('./messages/MessagesPage.vue'),
    ticket: () => import('./tickets/TicketPage.vue'),
  },
  listen() {
    followRead()
    settingsApplied.on(startJitsi)
    commandCame.on(processEditFiles)
    diagnosticsWished.on(() => void sendStoredLiveDiags())
  },
  start() {
    recallUnread()
    startJitsi()
  },
} satisfies Folder
