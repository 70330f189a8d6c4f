import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { commandCame, diagnosticsWished } from '../jobs/sync/wishes.ts'
import { settingsApplied } from '../server/mobileSettings.ts'

export default {
  listen() {
    settingsApplied.on(() => notBuilt('startJitsi'))
    commandCame.on(() => notBuilt('processEditFiles'))
    diagnosticsWished.on(() => notBuilt('sendStoredLiveDiags'))
  },
} satisfies Folder
