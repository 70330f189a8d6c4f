import { watch } from 'vue'
import { build } from '../core/build.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { showErrorsWhile } from '../core/screen/prompts/uncaughtErrors.ts'
import { MINUTE } from '../core/text/units.ts'
import { followLanguage } from '../i18n/language.ts'
import { referenceLists } from '../records/carrier/referenceLists.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { roadside } from '../records/log/roadside.ts'
import { routeData } from '../records/route/routeData.ts'
import { kavrinAdmin } from './facts/diagnostics.ts'
import { takeLiteAssets } from './lookups/routeVehicle.ts'
import { configText, setConfigSettingsStr, storeMissedSettings } from './settings.ts'
import { snapshotRestored } from './snapshot/loadMemorySnapShot.ts'
import { storeJobState } from './snapshot/storeJobState.ts'

export default {
  listen() {
    watch(
      () => [eldSummaryObj.days, referenceLists.assetList],
      () => build.liteVer && takeLiteAssets(eldSummaryObj.days),
    )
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
