// What the driver can do himself when the engine device is silent, has the wrong time or finds no satellites.
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'

export type Guide = { title: string; steps: string[]; done: string }

const CLOCK: Guide = {
  title: 'The device’s clock is wrong',
  steps: [
    'Park where the sky is open.',
    'Pull the device out of its plug, and wait 30 seconds.',
    'Plug it in again, and leave the engine on for 5 minutes.',
  ],
  done: 'Timestamp Processing Issue',
}
const SATELLITE: Guide = {
  title: 'The device finds no satellites',
  steps: [
    'Drive out from under roofs and bridges.',
    'See that nothing made of metal lies on the device.',
    'Pull the device out of its plug, wait 30 seconds, and plug it in again.',
  ],
  done: 'Connection to the Satillite Issue',
}
const CONNECTION: Guide = {
  title: 'The phone doesn’t reach the device',
  steps: [
    'Start the engine.',
    'See that the device sits firmly in its plug, and that its light is on.',
    'Turn Bluetooth off and on again in the phone’s settings.',
    'Pull the device out of its plug, wait 30 seconds, and plug it in again.',
  ],
  done: 'Engine Connection Issue',
}

/** The first trouble that the device has; undefined when all is well. */
export function guideNow(): Guide | undefined {
  if (engineLink.isTimeStuck) return CLOCK
  if (engineLink.findsNoSatellites) return SATELLITE
  return engineHeard() === 'talks' ? undefined : CONNECTION
}

/** The hint that points at the panel. Once the driver has found the panel, it stays away. */
export const hasHint = () => configNumber('SHOW_NEW_TROUBLESHOOTING') !== 0

export const hideHint = () => void setConfigSettingsStr('SHOW_NEW_TROUBLESHOOTING', 0)

export function toggleGuide(): void {
  hideHint()
  engineLink.showPluginTrouble = !engineLink.showPluginTrouble
}

export async function finishGuide(): Promise<void> {
  const followed = guideNow()
  toggleGuide()
  if (followed === CLOCK) lookAtDeviceAnew()
  if (followed) await saveEldEdits(`Completed troubleshooting for ${followed.done}`, { type: AUDIT_NOTE })
}

/** The driver has pulled the device's plug, so it counts as working again. If it isn't, it may be reset at once. */
function lookAtDeviceAnew(): void {
  Object.assign(engineLink, {
    isTimeStuck: false,
    lastIosixBLEReset: 0,
    lastUnplugReset: Date.now(),
  })
}
