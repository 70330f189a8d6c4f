import { rulesOfProfile } from '../../config/facts/ruleChoices.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { getViolations } from '../../hos/violations.ts'
import { startIoSixConnection, startOBD } from '../../link_wifi_ble/engineLink.ts'
import { IOSIX_WIFI, wiFiOnly } from '../../link_wifi_ble/linkState.ts'
import { startRapidPing } from '../../location/post/pings.ts'
import { phone } from '../../platform/phone.ts'
import { pauseMissingCheck } from '../../recording/required/requiredData.ts'
import { lte } from '../../records/carrier/lte.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { startUploadEcu } from '../../upload/engine/samples.ts'
import { optionsOfProfile } from './options/options.ts'

const { after } = ownTimers()

/** However the set-up closes: the carrier gets the profile, and what depends on the answers starts anew. */
export function endQuickSetup(): void {
  // Who backs out has stored no rule or move that the profile may still name.
  Object.assign(lte, rulesOfProfile(), optionsOfProfile(), { quickSetupInProcess: 0, changes: 1 })
  // Without a network the profile goes with a later request, maybe of the next run.
  void storeJobState('forced')
  void loadMobileSettings({ force: true })
  void getViolations(currentLogDate())

  startRapidPing()
  startUploadEcu()
  pauseMissingCheck()
  void startOBD()
  if (configNumber('ENABLE_ENGINE_CONNECTION') === IOSIX_WIFI && wiFiOnly()) {
    after('link to the device', 15 * SECOND, startIoSixConnection)
  }
  phone.screen.keepAwake(isConfigTrue('KEEP_DISPLAY_ON'))
}
