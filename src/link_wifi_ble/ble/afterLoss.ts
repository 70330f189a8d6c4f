import { configNumber } from '../../config/settings.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { closeDrivingRequest } from '../../engine/values/drivingRequest.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'

const { after, isRunning } = ownTimers()

/** Call when the link to the engine is lost. The screens keep the last speed for a while: most losses are short. */
export function forgetEngineValues(): void {
  Object.assign(obdData, { rawSpeed: 0, lastTruckRpm: 0 })
  engineLink.lastIoSixMsg = ''
  motion.motionActivated = 0
  closeDrivingRequest()
  if (isRunning('shown values')) return
  after('shown values', configNumber('PLUGIN_DISPLAY_TIMEOUT'), () => {
    if (engineHeard() !== 'talks') Object.assign(obdData, { cSpeed: 0, cRpm: 0 })
  })
}
