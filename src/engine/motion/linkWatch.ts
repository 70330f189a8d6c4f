// Reports an engine device that is silent.

import { isIoSixFamily } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { reportMalfunction } from '../../elog/events/reportMalfunction.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'

const test = record(() => ({ heldOffAt: 0 }))

const isAtWork = () => duty.currentDuty > SLEEPER

/** In Canada, an engine that is silent while the driver works is a malfunction. */
export function checkSynchronisation(): void {
  const isOfCanada = build.canadaSpecific || configNumber('HOME_COUNTRY') !== 0
  const { silentSince } = hearing
  if (!isOfCanada || !isIoSixFamily() || !isAtWork() || silentSince === 0) return
  const now = Date.now()
  // While an officer has the phone, the app itself cuts the link.
  if (engineLink.isDeviceWifiBarred) test.heldOffAt = now
  const freq = malfunctions.eldEventReportFrequency
  const patience = configNumber('CANADA_FREQ_PLUGIN_SYNC_TEST')
  if ([silentSince, test.heldOffAt].some((at) => !isDue(at, patience))) return
  if (!isDue(malfunctions.lastSyncMalfunctionReport, freq)) return

  malfunctions.lastSyncMalfunctionReport = now
  void reportMalfunction('E')
  void saveEldEvent('Plugin not able to synchronize', { eventCode: 'E', freq })
}
