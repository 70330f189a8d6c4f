// What a build says about the carrier's servers.
import { build } from '../../core/build.ts'
import { buildSettings } from '../../core/buildSettings.ts'
import { record } from '../../core/record.ts'

const { domain, lite, ...hosts } = buildSettings.servers

const fullName = (host: string) => (host.endsWith('.') ? host + domain : host)

export const carrierServers = record(() => ({
  ...(Object.fromEntries(Object.entries(hosts).map(([use, host]) => [use, fullName(host)])) as typeof hosts),
  domain,
  lite: lite.map(fullName),
}))

/** On a desk one server stands for all of them. */
export function useOneServer(host: string): void {
  Object.assign(carrierServers, {
    domain: new URL(baseOf(host)).hostname,
    webServer: host,
    commercialVehicle: host,
    agriculture: host,
    lite: carrierServers.lite.map(() => host),
    family: host,
    bestServer: host,
    engineSamples: host,
    accessoryLog: host,
    videoCalls: host,
    invoicing: host,
    mapVendor: host,
  })
}

export const isLoopback = (host: string) => /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host)

/** A server's address without a path. Requests carry the user key: in plain http it never leaves the desk. */
export const baseOf = (host: string) => `${isLoopback(host) ? 'http' : 'https'}://${host}`

/** The server that is named, with or without a scheme, when it is one of the carrier's own. The user key goes there. */
export function ownServer(named: unknown): string | undefined {
  const address = /^https?:/i.test(String(named)) ? String(named) : `https://${named}`
  if (!URL.canParse(address)) return undefined
  const { host, hostname } = new URL(address)
  const isOwn = hostname === carrierServers.domain || hostname.endsWith(`.${carrierServers.domain}`)
  return isOwn ? baseOf(host) : undefined
}

/** The server that keeps this edition's files, queues and engine data, whatever the best-server service says. */
export function editionHost(): string {
  if (hasCommercialVehicleServer()) return carrierServers.commercialVehicle
  if (build.server40) return carrierServers.agriculture
  return build.liteVer ? carrierServers.lite[0] : carrierServers.family
}

/** The family of servers that the best-server service chooses from. */
export const serverFamily = () => (hasCommercialVehicleServer() ? 2 : build.server40)

function hasCommercialVehicleServer(): boolean {
  const { cmv, ogm, shortHaulDriver, construction, waste, passenger, vexaeld } = build
  return [cmv, ogm, shortHaulDriver, construction, waste, passenger].includes(1) || vexaeld === 2
}
