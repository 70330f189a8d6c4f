import { setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { phone } from '../../platform/phone.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'

/** The version as audit notes name it: "6.0.1" of "6.0.1.0". */
const shortVersion = () => build.appVersion.slice(0, 5)

/** Ends the app in order. A phone that is paired with a truck starts it again at once. */
export async function closeApp(): Promise<void> {
  // Carriers may search their records for this text, so its form stays.
  await saveEldEdits(`App Exited for version, ${shortVersion()}`, { type: APP_EVENT })
  await setConfigSettingsStr('APP_ABNORMALLY_EXITED', 0)
  if (tabletPair.fobID === '') return phone.lifeCycle.exit()
  phone.screen.keepAwake(false)
  phone.lifeCycle.reload()
}
