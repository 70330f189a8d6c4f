import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { commandCame, diagnosticsWished } from '../jobs/sync/wishes.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { startJitsi } from './calls/incomingCalls.ts'

export default {
  pages: { messages: () => import('./messages/MessagesPage.vue') },
  listen() {
    settingsApplied.on(startJitsi)
    commandCame.on(() => notBuilt('processEditFiles'))
    diagnosticsWished.on(() => notBuilt('sendStoredLiveDiags'))
  },
  start: startJitsi,
} satisfies Folder
