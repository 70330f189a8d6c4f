// A newer version of the app. Announced by jobs/, fetched by home/.
import { record } from '../core/record.ts'

export const appUpdate = record(() => ({
  /** The version that the server offers; 0 without one. */
  APP_UPDATE_VER: 0,
  /** Its package lies on the phone. */
  updateAppDownloaded: false,
}))
