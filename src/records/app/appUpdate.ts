// A newer version of the app. Announced and fetched by jobs/, installed by home/.
import { record } from '../../core/record.ts'

export const appUpdate = record(() => ({
  /** The version that the server offers, as its package is named, and as it compares with the app's own; 0 without one. */
  APP_UPDATE_VER: 0,
  updateAppVer: 0,
  /** It comes as the carrier's own package, and not from the store. */
  updateAppFromServer: false,
  /** Its package lies on the phone. */
  updateAppDownloaded: false,
}))
