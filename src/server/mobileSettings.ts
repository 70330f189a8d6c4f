import { deferredTimer } from '../config/deferredTimer.ts'
import { storeSettings } from '../config/settings.ts'
import { clearSignIn, getUserID, hasDriver } from '../config/signIn.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { GET_MOBILE_SETTINGS } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { SECOND } from '../core/text/units.ts'
import { appState } from '../records/app/appState.ts'
import { lte } from '../records/carrier/lte.ts'
import { mobileSettings } from '../records/carrier/mobileSettings.ts'
import { isOn } from './fields.ts'
import { isUnreached, request } from './request.ts'
import { applyHeld, applyReply } from './settings/applySettings.ts'
import type { Occasion } from './settings/settingsReply.ts'
import { isProfileReady, settingsRequest } from './settings/settingsRequest.ts'
import { type Known, knownNow } from './settings/settle.ts'

export { type SettingsNews, settingsApplied } from './settings/applySettings.ts'

const requests = record(() => ({ onTheirWay: new Set<Known>() }))

/**
 * Called once, at the start. The driver is signed out only if the server rejects his key. After any other failure he works with the stored
 * settings.
 */
export async function loadStartUpSettings(): Promise<void> {
  // Without a driver the server would refuse, and the login page would have to wait for that.
  if (getUserID() === '') return
  const reply = await ask('start')
  if (!reply.ok && reply.why === 'key rejected') await clearSignIn()
}

async function ask(occasion: Occasion, force = false) {
  const whenAsked = knownNow()
  requests.onTheirWay.add(whenAsked)
  const reply = await request(GET_MOBILE_SETTINGS, settingsRequest(occasion))
  requests.onTheirWay.delete(whenAsked)
  if (!reply.ok) deviceLog(`[js] Failed GET_MOBILE_SETTINGS, ${reply.why} ${reply.detail ?? ''}`)
  else if (reply.value.MOBILE_SETTINGS) {
    if (occasion === 'refresh' && isOn(reply.value.LTEChangesComplete)) noteArrival(whenAsked)
    await applyReply(reply.value, { occasion, whenAsked, force })
  }
  return reply
}

/**
 * Notes that the carrier has the driver's profile. It hasn't if he has changed it since, or if a request with an older one is still under
 * way.
 */
function noteArrival(whenAsked: Known): void {
  const isSame = Object.entries(lte).every(([field, value]) => value === whenAsked[field])
  // The phone kept the new password only to send it.
  if (isSame && requests.onTheirWay.size === 0) Object.assign(lte, { changes: 0, password: '' })
}

/**
 * Asks for the carrier's settings and applies them. Returns false after ten seconds, so that the caller can go on; the settings are applied
 * when they come. With `force`, position service and uploads start anew even if nothing has changed.
 */
export function loadMobileSettings({ force = false } = {}): Promise<boolean> {
  // After a sign-out the phone still has that driver's id. His stored state must not come back for the next driver.
  if (!hasDriver()) return Promise.resolve(false)
  const guard = deferredTimer<boolean>(10 * SECOND)
  if (appState.memorySnapShotLoaded) void refresh(force).finally(() => guard.resolve(true))
  // The state of the last run is loaded first. Only later calls ask the server.
  else void loadMemorySnapShot()
  return guard.promise
}

async function refresh(force: boolean): Promise<void> {
  const { isProfileKnown } = mobileSettings
  const reply = await ask('refresh', force)
  if (!reply.ok && isUnreached(reply.why)) return applyHeld()
  await storeSettings({ ENTER_ODOMETER_AOBRD: lte.enterOdometerAOBRD, HIDE_M: lte.hideM })
  // The driver's changes couldn't be sent before the rest of his profile was known. Now they are.
  if (!isProfileKnown && isProfileReady()) await refresh(false)
}
