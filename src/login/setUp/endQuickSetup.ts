import { rulesOfProfile } from '../../config/facts/ruleChoices.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { getViolations } from '../../hos/violations.ts'
import { linkNow } from '../../link_wifi_ble/keepLink.ts'
import { roadNow } from '../../link_wifi_ble/road.ts'
import { giveWifiToDevice } from '../../link_wifi_ble/wifiTurns.ts'
import { startRapidPing } from '../../location/post/pings.ts'
import { phone } from '../../platform/phone.ts'
import { pauseMissingCheck } from '../../recording/required/requiredData.ts'
import { lte } from '../../records/carrier/lte.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { startSampleUploads } from '../../upload/engine/samples.ts'
import { optionsOfProfile } from './options/options.ts'

const { after } = ownTimers()

/** Called whenever the set-up closes, by Done or by Back. Sends the driver's profile to the carrier. */
export function endQuickSetup(): void {
  // If the driver backed out, the profile may name rules or moves that he didn't store: the stored ones replace them.
  Object.assign(lte, rulesOfProfile(), optionsOfProfile(), { quickSetupInProcess: 0, changes: 1 })
  // Without a network the profile goes with a later request, maybe after a restart. So it is stored first.
  void storeJobState('forced')
  void loadMobileSettings({ force: true })
  void getViolations(currentLogDate())

  startRapidPing()
  startSampleUploads()
  pauseMissingCheck()
  void linkNow()
  if (roadNow() === 'access point') {
    after('link to the device', 15 * SECOND, giveWifiToDevice)
  }
  phone.screen.keepAwake(isConfigTrue('KEEP_DISPLAY_ON'))
}
