// A newer version of the app. Announced and fetched by jobs/, installed by home/.
import { record } from '../../core/record.ts'

export const appUpdate = record(() => ({
  /** The version that the server offers, as in its package's name: 601. 0 without one. */
  APP_UPDATE_VER: 0,
  /** The same, to compare with the app's own: 6010. */
  updateAppVer: 0,
  /** The server sends the package itself. False: the driver gets it from the store. */
  updateAppFromServer: false,
  updateAppDownloaded: false,
}))
