import { notBuilt } from '../core/notBuilt.ts'

/** Asks the best-server service where requests go from now on. Nobody needs to wait for it. */
export async function getApiServer(): Promise<void> {
  notBuilt('getApiServer')
}

/** The server script that nearly every request uses. */
export const getPrimaryAPI = () => 'https://carrier.example/app/mobile/kavjapi6010.php'
export const getNearDBAPI = getPrimaryAPI

/** The same script on the edition's own server, which the best-server answer doesn't move: files and engine data. */
export const getImageAPI = getPrimaryAPI

/** The edition's own server without a path. */
export const getMainAPIServer = () => 'https://carrier.example'

/** The script on the product family's server: backup files. */
export const getElogBackupFile = getPrimaryAPI

/** The script on the engine-sample server. */
export const getEcuAPI = getPrimaryAPI

/** The server without a path under which the firmware of engine devices lies. */
export const getFirmwareServer = getMainAPIServer
