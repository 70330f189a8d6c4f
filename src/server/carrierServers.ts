// What a build says about the carrier's servers.
import { build } from '../core/build.ts'
import { record } from '../core/record.ts'

const DOMAIN = 'vexaeld.example'

export const carrierServers = record(() => ({
  /** Every request carries the user key, so plain http only ever goes to the phone or the desk itself. */
  scheme: 'https' as 'https' | 'http',
  /** The best-server service may name hosts of this domain only. */
  domain: DOMAIN,

  /** The host of this build's edition. */
  webServer: `cmv.${DOMAIN}`,
  commercialVehicle: `cmv.${DOMAIN}`,
  agriculture: `ag.${DOMAIN}`,
  /** The first is the lite server itself. */
  lite: ['lite', 'lite1', 'lite2', 'lite3', 'lite4', 'lite5'].map((name) => `${name}.${DOMAIN}`),
  /** The product family's main server. */
  family: `eld.${DOMAIN}`,
  bestServer: `find.${DOMAIN}`,
  engineSamples: `engine.${DOMAIN}`,
  accessoryLog: `accessories.${DOMAIN}`,
}))

/** On a desk one server stands for all of them. */
export function useOneServer(host: string): void {
  const [domain] = host.split(':')
  const all = { webServer: host, commercialVehicle: host, agriculture: host, family: host, bestServer: host }
  const lite = carrierServers.lite.map(() => host)
  Object.assign(carrierServers, {
    scheme: 'http',
    domain,
    ...all,
    lite,
    engineSamples: host,
    accessoryLog: host,
  })
}

const isLoopback = (host: string) => /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host)

/** A server's address without a path. */
export const baseOf = (host: string) =>
  `${carrierServers.scheme === 'http' && isLoopback(host) ? 'http' : 'https'}://${host}`

/** The address that a server named, when it is one of the carrier's own. The user key goes wherever it leads. */
export function ownServer(address: unknown): string | undefined {
  if (typeof address !== 'string' || !URL.canParse(address)) return undefined
  const { origin, host, hostname } = new URL(address)
  const isOwn = hostname === carrierServers.domain || hostname.endsWith(`.${carrierServers.domain}`)
  return isOwn && origin === baseOf(host) ? origin : undefined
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
