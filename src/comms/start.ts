import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { settingsApplied } from '../server/mobileSettings.ts'

export default {
  listen: () => void settingsApplied.on(() => notBuilt('startJitsi')),
} satisfies Folder
