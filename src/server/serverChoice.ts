/*
 * Chooses the hosts for API calls and file requests and writes them into the shared
 * `chosenServers`. A usable answer sets each host separately. A failure the service reports moves
 * both to one host: the carrier's web server or the next lite host. If the request itself fails,
 * the hosts stay as they are, except in builds that rotate lite hosts.
 */
import { build } from '../core/build.ts'
import { GET_API_SERVER } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { chosenServers, getBestServerAPI, getFirmwareServer, lteAPIPath } from './addresses.ts'
import { baseOf, carrierServers, ownServer, serverFamily } from './carrierServers.ts'
import { exchange } from './request.ts'

export {
  getAccessoryLogAPI,
  getAccountPage,
  getElogBackupFile,
  getEngineDataAPI,
  getFamilyServer,
  getFirmwareServer,
  getImageAPI,
  getMainAPIServer,
  getNearDBAPI,
  getPrimaryAPI,
} from './addresses.ts'

const rotatesLiteHosts = () => build.liteVer === 1 && build.cmv === 0

/** Asks the best-server service where requests go from now on. Nobody needs to wait for it. */
export async function getApiServer(): Promise<void> {
  const family = {
    LiteVer: build.liteVer && build.cmv ? 2 : build.liteVer,
    AGRICULTURE: serverFamily(),
  }
  const asked = await exchange(GET_API_SERVER, family, { url: getBestServerAPI() })
  if (!asked.ok) {
    deviceLog('Failed GET_API_SERVER ')
    if (rotatesLiteHosts()) useNextLiteHost()
    deviceLog(`, assigning ${getFirmwareServer()}`)
    return
  }

  const { RESULT, SERVERAPI, FILEAPISERVER } = asked.value
  if (RESULT !== 'SUCCESS') {
    useHost(carrierServers.webServer)
  } else if (String(SERVERAPI).includes('File not found')) {
    fallBack(String(SERVERAPI))
  } else {
    deviceLog(`Got GET_API_SERVER ${SERVERAPI}`)
    // Each host keeps its former value when `ownServer` gives none for the answer, so one may
    // change without the other.
    chosenServers.kavjServerPrimary = ownServer(SERVERAPI) ?? chosenServers.kavjServerPrimary
    chosenServers.fileAPIServerPrimary = ownServer(FILEAPISERVER) ?? chosenServers.fileAPIServerPrimary
  }
}

function fallBack(answer: string): void {
  if (rotatesLiteHosts()) {
    useNextLiteHost()
    deviceLog(`Failed GET_API_SERVER ${answer}, assigning ${getFirmwareServer()}`)
  } else {
    useHost(carrierServers.webServer)
  }
}

/** The first lite host is never picked again. */
function useNextLiteHost(): void {
  const next = chosenServers.lteServerIndex + 1
  // With three lite hosts the index runs 0, 1, 2, 1, 2: after the last one it returns to 1.
  chosenServers.lteServerIndex = next === carrierServers.lite.length ? 1 : next
  useHost(lteAPIPath())
}

function useHost(host: string): void {
  chosenServers.kavjServerPrimary = baseOf(host)
  chosenServers.fileAPIServerPrimary = baseOf(host)
}
