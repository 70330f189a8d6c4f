// What the driver can do himself when the engine device is silent, has the wrong time or finds no satellites.
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'

export type Guide = { title: string; steps: string[]; done: string }

const guide = (name: string, steps: number, done: string): Guide => ({
  title: `trouble.${name}`,
  steps: Array.from({ length: steps }, (_, place) => `trouble.${name}.${place + 1}`),
  done: `Completed troubleshooting for ${done}`,
})

const CLOCK = guide('clock', 3, 'Timestamp Processing Issue')
const SATELLITE = guide('satellite', 3, 'Connection to the Satillite Issue')
const CONNECTION = guide('connection', 4, 'Engine Connection Issue')

/** The first trouble that the device has; undefined when all is well. */
export function guideNow(): Guide | undefined {
  if (engineLink.isTimeStuck) return CLOCK
  if (engineLink.findsNoSatellites) return SATELLITE
  return engineHeard() === 'talks' ? undefined : CONNECTION
}

/** The hint that points at the panel. */
export const hasHint = () => !engineLink.showPluginTrouble && configNumber('SHOW_NEW_TROUBLESHOOTING') !== 0

export const hideHint = () => void setConfigSettingsStr('SHOW_NEW_TROUBLESHOOTING', 0)

export function toggleGuide(): void {
  engineLink.showPluginTrouble = !engineLink.showPluginTrouble
}

export async function finishGuide(): Promise<void> {
  const followed = guideNow()
  toggleGuide()
  if (followed === CLOCK) lookAtDeviceAnew()
  if (followed) await saveEldEdits(followed.done, { type: AUDIT_NOTE })
}

/** The driver has pulled the device's plug, so it counts as working again. If it isn't, it may be reset at once. */
function lookAtDeviceAnew(): void {
  Object.assign(engineLink, {
    isTimeStuck: false,
    lastIosixBLEReset: 0,
    lastUnplugReset: Date.now(),
  })
}
