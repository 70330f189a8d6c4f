import { setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { phone } from '../../platform/phone.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'

/** The first five characters of the version, as the events name it. */
const lbrk_ver = () => build.appVersion.slice(0, 5)

/** An orderly end. A phone that is paired to a truck starts again at once: it stays at work. */
export async function closeApp(): Promise<void> {
  // Carriers keep this text, and may search for it.
  await saveEldEdits(`App Exited for version, ${lbrk_ver()}`, { type: APP_EVENT })
  await setConfigSettingsStr('APP_ABNORMALLY_EXITED', 0)
  if (tabletPair.fobID === '') return phone.lifeCycle.exit()
  phone.screen.keepAwake(false)
  phone.lifeCycle.reload()
}
