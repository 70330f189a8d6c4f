import type { Device, DeviceDetails } from '../../handset/device.ts'
import { once } from '../../once.ts'

/** TypeScript doesn't know these yet. */
type Described = Navigator & {
  userAgentData?: {
    getHighEntropyValues(names: string[]): Promise<{ model: string; platformVersion: string }>
  }
  getBattery?(): Promise<{ level: number; charging: boolean }>
}

const SYSTEMS: [pattern: RegExp, platform: DeviceDetails['platform']][] = [
  [/Android/, 'Android'],
  [/iPhone/, 'iPhone'],
  [/iPad/, 'iPad'],
]

export const browserDevice = (): Device => ({
  // Read once: every request sends them, and they never change.
  details: once(async () => {
    const { userAgent, userAgentData } = navigator as Described
    const platform = SYSTEMS.find(([pattern]) => pattern.test(userAgent))?.[1] ?? 'browser'
    const known = await userAgentData?.getHighEntropyValues(['model', 'platformVersion'])
    const version = /(?:Android|OS) ([\d._]+)/.exec(userAgent)?.[1].replaceAll('_', '.')
    return {
      platform,
      model: known?.model || platform,
      version: known?.platformVersion || version || 'unknown',
      serial: 'unknown',
      uniqueId: ownId(),
    }
  }),
  sim: async () => 'not readable',
  async battery() {
    const battery = await (navigator as Described).getBattery?.()
    return battery ? { level: battery.level, charging: battery.charging } : 'not readable'
  },
})

/** A browser doesn't tell the phone's id. This one is made up, and lives as long as the browser's storage. */
function ownId(): string {
  const known = localStorage.getItem('device id')
  if (known) return known
  const made = crypto.randomUUID()
  localStorage.setItem('device id', made)
  return made
}
