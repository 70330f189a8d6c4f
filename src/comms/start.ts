import type { Folder } from '../core/folder.ts'
import { commandCame, diagnosticsWished } from '../jobs/sync/wishes.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startJitsi } from './calls/incomingCalls.ts'
import { processEditFiles } from './commands/processEditFiles.ts'
import { sendStoredLiveDiags } from './diagnostics/diagnosticFiles.ts'

export default {
  pages: {
    messages: () => import('./messages/MessagesPage.vue'),
    ticket: () => import('./tickets/TicketPage.vue'),
  },
  listen() {
    settingsApplied.on(startJitsi)
    commandCame.on(processEditFiles)
    diagnosticsWished.on(() => void sendStoredLiveDiags())
  },
  start: startJitsi,
} satisfies Folder
