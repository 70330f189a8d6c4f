// What the motion test does about an engine that it doesn't hear.
import { getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { reportMalfunction } from '../../elog/events/reportMalfunction.ts'
import { engineHeard, hearing } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { linkWished } from '../deviceLine.ts'
import { isPhoneRiding } from './speeds.ts'

const LAST_SERIAL_FAMILY = 2

const tries = record(() => ({ lastRetryConnect: Date.now(), heldOffAt: 0 }))

const isAtWork = () => duty.currentDuty > SLEEPER

/** Between two tries: a phone that lies unused beside a resting driver saves its battery. One that rides is in a truck. */
const pluginTimeout = () =>
  isAtWork() || build.server40 || !engineLink.pluginSleeping || isPhoneRiding() ? MINUTE : 15 * MINUTE

export function keepLinkAlive(): void {
  const family = getCurrentEngineConnection()
  if (family <= 0) return
  if (engineHeard() !== 'none' || duty.currentDuty === SLEEPER) return
  if (!isDue(tries.lastRetryConnect, pluginTimeout())) return

  tries.lastRetryConnect = Date.now()
  if (family <= LAST_SERIAL_FAMILY) linkWished.emit('closeObd')
  linkWished.emit('startOBD')
}

/** Canada counts an engine that is silent while the driver works as a malfunction. */
export function checkSynchronisation(): void {
  const isOfCanada = build.canadaSpecific || configNumber('HOME_COUNTRY') !== 0
  const heardAt = hearing.spokeAt
  if (!isOfCanada || getCurrentEngineConnection() <= LAST_SERIAL_FAMILY || !isAtWork() || heardAt === 0)
    return
  const now = Date.now()
  // The app itself keeps it silent while an officer has the phone.
  if (engineLink.disableIoSixConnection) tries.heldOffAt = now
  const freq = malfunctions.eldEventReportFrequency
  const patience = configNumber('CANADA_FREQ_PLUGIN_SYNC_TEST')
  if ([heardAt, tries.heldOffAt].some((at) => !isDue(at, patience))) return
  if (!isDue(malfunctions.lastSyncMalfunctionReport, freq)) return

  malfunctions.lastSyncMalfunctionReport = now
  void reportMalfunction('E')
  void saveEldEvent('Plugin not able to synchronize', { diagCode: 1, eventCode: 'E', freq })
}
