import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { showErrorsWhile } from '../core/screen/prompts/uncaughtErrors.ts'
import { MINUTE } from '../core/text/units.ts'
import { followLanguage } from '../i18n/language.ts'
import { roadside } from '../records/log/roadside.ts'
import { routeData } from '../records/route/routeData.ts'
import { kavrinAdmin } from './facts/diagnostics.ts'
import { configText, setConfigSettingsStr, storeMissedSettings } from './settings.ts'
import { snapshotRestored } from './snapshot/loadMemorySnapShot.ts'
import { storeJobState } from './snapshot/storeJobState.ts'

export default {
  listen() {
    holdsInMemory(storeMissedSettings)
    showErrorsWhile(kavrinAdmin)
    followLanguage(
      () => configText('CURRENT_LANGUAGE'),
      () => roadside.startedRecap,
    )
    snapshotRestored.on(() => {
      if (!configText('MY_VIN_LIST')) void setConfigSettingsStr('MY_VIN_LIST', routeData.driverEnteredVin)
    })
  },
  loops: [[5 * MINUTE, () => storeJobState()]],
} satisfies Folder
