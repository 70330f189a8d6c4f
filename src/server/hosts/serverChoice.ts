import { build } from '../../core/build.ts'
import { GET_API_SERVER } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { exchange } from '../request.ts'
import { chosenServers, getBestServerAPI, getFirmwareServer, lteAPIPath } from './addresses.ts'
import { baseOf, carrierServers, ownServer, serverFamily } from './carrierServers.ts'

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

/** Asks the best-server service where requests go from now on. Nobody needs to wait for it. */
export async function getApiServer(): Promise<void> {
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
  chosenServers.kavjServerPrimary = ownServer(SERVERAPI) ?? chosenServers.kavjServerPrimary
  chosenServers.fileAPIServerPrimary = ownServer(FILEAPISERVER) ?? chosenServers.fileAPIServerPrimary
}

const noteFailure = (answer: string) =>
  deviceLog(`Failed GET_API_SERVER ${answer}, assigning ${getFirmwareServer()}`)

const rotatesLiteHosts = () => build.liteVer === 1 && build.cmv === 0

/** The first lite host is never picked again. */
function useNextLiteHost(): void {
  const next = chosenServers.lteServerIndex + 1
  chosenServers.lteServerIndex = next === carrierServers.lite.length ? 1 : next
  useHost(lteAPIPath())
}

function useHost(host: string): void {
  chosenServers.kavjServerPrimary = baseOf(host)
  chosenServers.fileAPIServerPrimary = baseOf(host)
}
