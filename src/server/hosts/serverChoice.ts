import { build } from '../../core/build.ts'
import { GET_API_SERVER } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { exchange } from '../request.ts'
import {
  baseOf,
  carrierServers,
  chosenLiteHost,
  chosenServers,
  getBestServerAPI,
  getFirmwareServer,
  ownServer,
  serverFamily,
} from './addresses.ts'

/** Asks the best-server service for the servers that take requests and have the firmware from now on. */
export async function chooseServers(): Promise<void> {
  const family = {
    LiteVer: build.liteVer && build.cmv ? 2 : build.liteVer,
    AGRICULTURE: serverFamily(),
  }
  const asked = await exchange(GET_API_SERVER, family, { url: getBestServerAPI() })
  if (!asked.ok) {
    if (rotatesLiteHosts()) useNextLiteHost()
    return noteFailure('')
  }

  const { RESULT, SERVERAPI, FILEAPISERVER } = asked.value
  if (RESULT !== 'SUCCESS') return useHost(carrierServers.webServer)
  if (String(SERVERAPI).includes('File not found')) {
    if (rotatesLiteHosts()) useNextLiteHost()
    else useHost(carrierServers.webServer)
    return noteFailure(String(SERVERAPI))
  }
  deviceLog(`Got GET_API_SERVER ${SERVERAPI}`)
  // The service's names mislead: requests go to FILEAPISERVER, and SERVERAPI has the firmware.
  chosenServers.forFirmware = ownServer(SERVERAPI) ?? chosenServers.forFirmware
  chosenServers.forRequests = ownServer(FILEAPISERVER) ?? chosenServers.forRequests
}

const noteFailure = (answer: string) =>
  deviceLog(`Failed GET_API_SERVER ${answer}, assigning ${getFirmwareServer()}`)

const rotatesLiteHosts = () => build.liteVer === 1 && build.cmv === 0

/** Goes on to the next of the lite hosts, except the first, which is the lite server itself. */
function useNextLiteHost(): void {
  const next = chosenServers.liteHost + 1
  chosenServers.liteHost = next === carrierServers.lite.length ? 1 : next
  useHost(chosenLiteHost())
}

function useHost(host: string): void {
  chosenServers.forFirmware = baseOf(host)
  chosenServers.forRequests = baseOf(host)
}
