/*
 * Saves a power event when the phone rides fast, the driver is on driving duty and the device has
 * stayed silent. Timing runs across repeated calls through the shared `power` record, so one call
 * alone can't prove a 2-minute drive.
 */
import { isCanadian } from '../../config/facts/ruleChoices.ts'
import { configNumber } from '../../config/settings.ts'
import { build, pluginNoDataMsg } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { MINUTE, MPS_TO_MPH } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { phoneSpeed } from '../../engine/motion/speeds.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'

const FAST_MPH = 30

/**
 * Infinity means that no fast stretch has begun: `now - Infinity` can't exceed 2 minutes.
 */
const power = record(() => ({ reportedAt: Date.now(), fastSince: Infinity }))

/**
 * The truck has driven for 2 minutes, and its device has been silent for `localReportPluginNotPowered` (10 minutes): the
 * log must record a power malfunction.
 */
export function checkPluginPower(): void {
  const now = Date.now()
  const mph = phoneSpeed() * MPS_TO_MPH
  const isFast = mph > FAST_MPH
  if (mph <= 0) power.fastSince = Infinity
  // Slowing down keeps the start; only a speed of 0 or less clears it. Fast at minute 0, 20 mph at
  // minute 1 and 35 mph at minute 3 count as 3 minutes.
  if (isFast) power.fastSince = Math.min(power.fastSince, now)

  const isDriven = isFast && now - power.fastSince > 2 * MINUTE
  const isHisWork = duty.currentDuty >= DRIVING && !routeData.coDriverNotDriving
  const isSilent = [power.reportedAt, hearing.spokeAt].every((at) =>
    isDue(at, engineTuning.localReportPluginNotPowered),
  )
  if (!isDriven || !isHisWork || !isSilent) return
  if (configNumber('PLUGIN_POWERED_DETECTION_ON') === 0) return

  // Noted before the Canadian exit, so the silence is measured anew there too.
  power.reportedAt = now
  // Canada has rules of its own for a silent device: `checkSynchronisation` and `checkCanadianPowerMalfunction`.
  if (build.canadaSpecific || isCanadian()) return
  const freq = configNumber('PLUGIN_POWERED_DETECTION_ON_FREQ') * MINUTE
  void saveEldEvent(pluginNoDataMsg(), { eventCode: 'P', freq })
}
