import { storeSettings } from '../config/settings.ts'
import { popPage, topPage } from '../core/screen/pageStack.ts'
import { ownTimers } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { phone } from '../platform/phone.ts'

const { after } = ownTimers()

const ROADSIDE = 'elogrecap'

/** Goes back a page. The roadside inspection ends with its page, whatever keeps that on the screen. */
export async function popThePage(): Promise<void> {
  if (topPage() === ROADSIDE) {
    void storeSettings({ CURRENTLY_IN_INSPECT_MODE: 0 })
    after('end of the roadside view', 2 * SECOND, () => topPage() === ROADSIDE && phone.lifeCycle.reload())
  }
  await popPage()
}
