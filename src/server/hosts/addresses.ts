// Where requests go. The bases move with the answer of the best-server service; nothing of it is stored.
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { baseOf, carrierServers, editionHost } from './carrierServers.ts'

/** An address without a path, or empty while the build's own choice holds. Written by serverChoice.ts only. */
export const chosenServers = record(() => ({
  kavjServerPrimary: '',
  fileAPIServerPrimary: '',
  lteServerIndex: 1,
}))

export const lteAPIPath = () => carrierServers.lite[chosenServers.lteServerIndex]

function firstHost(): string {
  const { server40, ogm, shortHaulDriver, construction, waste, cmv, liteVer } = build
  if (cmv || [ogm, shortHaulDriver, construction, waste].includes(1)) return carrierServers.commercialVehicle
  if (server40) return carrierServers.agriculture
  return liteVer ? lteAPIPath() : carrierServers.webServer
}

const script = (server: string) => `${server}/app/mobile/kavjapi${build.apiVer}.php`

/** The server script that nearly every request uses. */
export const getPrimaryAPI = () => script(chosenServers.fileAPIServerPrimary || baseOf(firstHost()))
export const getNearDBAPI = getPrimaryAPI

/** The edition's own server, without a path: the best-server service doesn't move it. */
export const getMainAPIServer = () => baseOf(editionHost())

/** The server script there: files, the send queue and engine data. */
export const getImageAPI = () => script(getMainAPIServer())

/** The server script of the whole product family: backup files. */
export const getElogBackupFile = () => script(baseOf(carrierServers.family))

/** The server script that takes engine samples. */
export const getEngineDataAPI = () => script(baseOf(carrierServers.engineSamples))

/** Where the firmware of engine devices lies, without a path. */
export const getFirmwareServer = () => chosenServers.kavjServerPrimary || baseOf(carrierServers.webServer)

/** Where the app's updates and translations lie, without a path. */
export const getFamilyServer = () => baseOf(carrierServers.family)

export const getAccessoryLogAPI = () => `${baseOf(carrierServers.accessoryLog)}/quor/api/quor101.php`
export const getCallTokenAPI = () => `${baseOf(carrierServers.videoCalls)}/ostra/ostra_api.php`
export const getAccountPage = () => `${baseOf(carrierServers.webServer)}/webapp/index.php`
export const getInvoicingPage = (company: number) =>
  `${baseOf(carrierServers.invoicing)}/${company}/index.php/dashboard`
/** Where a carrier's locations are entered. */
export const getJobEditPage = () => `${baseOf(carrierServers.agriculture)}/hos/route/app3_job_edit.php`
export const getGeocoder = () => `${baseOf(carrierServers.mapVendor)}/maps/api/geocode/json`
export const getBestServerAPI = () => `${baseOf(carrierServers.bestServer)}/getapiserver.php`
