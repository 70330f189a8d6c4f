import { baseOf, carrierServers } from '../../src/server/hosts/addresses.ts'

/** One server stands for all that a carrier has. */
export function oneServerFor(host: string): void {
  const all = Object.keys(carrierServers).map((use) => [use, host])
  const lite = carrierServers.lite.map(() => host)
  Object.assign(carrierServers, Object.fromEntries(all), { domain: new URL(baseOf(host)).hostname, lite })
}
