import type { Device, DeviceDetails } from '../../handset/device.ts'
import { once } from '../../once.ts'

/** Missing from TypeScript's own lists. */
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
  // Every request names them, and they stay the same.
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

/** A browser tells no id of the phone, so this one stands for the browser's own storage. */
function ownId(): string {
  const known = localStorage.getItem('device id')
  if (known) return known
  const made = crypto.randomUUID()
  localStorage.setItem('device id', made)
  return made
}
