// Where every request goes: the hosts that the build names, the one that this edition uses, and the addresses there. While the app runs,
// the best-server service may choose other hosts for requests and firmware (`serverChoice.ts`). The next run begins with the build's again.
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

/** The servers that the best-server service has chosen, or empty texts. Written by serverChoice.ts only. */
export const chosenServers = record(() => ({ forRequests: '', forFirmware: '', liteHost: 1 }))

/** The address of nearly every request, as those with the log: "https://cmv.vexaeld.example/app/mobile/kavjapi6010.php". */
export const getRequestAPI = () => script(chosenServers.forRequests || baseOf(requestHost()))

const requestHost = () => hostOf(isForTrucks(), chosenLiteHost(), carrierServers.webServer)

function hostOf(isCommercial: boolean, lite: string, others: string): string {
  if (isCommercial) return carrierServers.commercialVehicle
  if (build.server40) return carrierServers.agriculture
  return build.liteVer ? lite : others
}

function isForTrucks(): boolean {
  const { cmv, ogm, shortHaulDriver, construction, waste } = build
  return [cmv, ogm, shortHaulDriver, construction, waste].includes(1)
}

export const chosenLiteHost = () => carrierServers.lite[chosenServers.liteHost]

/** The address for files, the send queue and engine records. The best-server service never changes it. */
export const getEditionAPI = () => script(getEditionServer())

/** The server of this edition, without a path. */
export const getEditionServer = () =>
  baseOf(hostOf(hasCommercialVehicleServer(), carrierServers.lite[0], carrierServers.family))

const hasCommercialVehicleServer = () => isForTrucks() || build.passenger === 1 || build.vexaeld === 2

/** Tells the best-server service from which servers it may choose: 2 for commercial vehicles, 1 for agriculture, else 0. */
export const serverFamily = () => (hasCommercialVehicleServer() ? 2 : build.server40)

export const getBackupAPI = () => script(baseOf(carrierServers.family))
export const getEngineSampleAPI = () => script(baseOf(carrierServers.engineSamples))

/** The server that has the firmware of engine devices, without a path. */
export const getFirmwareServer = () => chosenServers.forFirmware || baseOf(carrierServers.webServer)
/** The server that has the app's updates and translations, without a path. */
export const getFamilyServer = () => baseOf(carrierServers.family)

export const getAccessoryLogAPI = () => `${baseOf(carrierServers.accessoryLog)}/quor/api/quor101.php`
export const getCallTokenAPI = () => `${baseOf(carrierServers.videoCalls)}/ostra/ostra_api.php`
export const getAccountPage = () => `${baseOf(carrierServers.webServer)}/webapp/index.php`
export const getInvoicingPage = (company: number) =>
  `${baseOf(carrierServers.invoicing)}/${company}/index.php/dashboard`
/** The page on which a carrier's locations are entered. */
export const getJobEditPage = () => `${baseOf(carrierServers.agriculture)}/hos/route/app3_job_edit.php`
export const getGeocoder = () => `${baseOf(carrierServers.mapVendor)}/maps/api/geocode/json`
export const getBestServerAPI = () => `${baseOf(carrierServers.bestServer)}/getapiserver.php`

const script = (server: string) => `${server}/app/mobile/kavjapi${build.apiVer}.php`

/** A host's address without a path. Only the developer's own machine is asked over plain http: requests carry the driver's key. */
export const baseOf = (host: string) => `${isLoopback(host) ? 'http' : 'https'}://${host}`

export const isLoopback = (host: string) => /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host)

/** The address of a server that the best-server service names. Undefined if it isn't the carrier's own, as it would get the drivers' keys. */
export function ownServer(named: unknown): string | undefined {
  const address = /^https?:/i.test(String(named)) ? String(named) : `https://${named}`
  if (!URL.canParse(address)) return undefined
  const { host, hostname } = new URL(address)
  const isOwn = hostname === carrierServers.domain || hostname.endsWith(`.${carrierServers.domain}`)
  return isOwn ? baseOf(host) : undefined
}
