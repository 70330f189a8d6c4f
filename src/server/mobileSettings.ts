import { deferredTimer } from '../config/deferredTimer.ts'
import { setConnectionStatus } from '../config/serverContact.ts'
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

/** Once a run. Only a server that rejects the user key signs the driver out; else he starts with what he has. */
export async function loadStartUpSettings(): Promise<void> {
  // The server has settings for its drivers only, and the login page needn't wait for its refusal.
  if (getUserID() === '') return
  const reply = await ask('start')
  if (reply.ok) return
  if (isUnreached(reply.why)) setConnectionStatus(false)
  if (reply.why === 'key rejected') await clearSignIn()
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

/** The carrier has the driver's profile, unless that has changed since, or an older one is still on its way there. */
function noteArrival(whenAsked: Known): void {
  const isSame = Object.entries(lte).every(([field, value]) => value === whenAsked[field])
  // Nobody needs the new password here any longer.
  if (isSame && requests.onTheirWay.size === 0) Object.assign(lte, { changes: 0, password: '' })
}

/**
 * Asks for the carrier's settings and applies them. False when that takes more than ten seconds: the caller goes on,
 * and they count when they come. With `force`, what depends on them starts anew whether they changed or not.
 */
export function loadMobileSettings({ force = false } = {}): Promise<boolean> {
  // The last driver's id outlasts his sign-in: his snapshot must not come back for whoever signs in next.
  if (!hasDriver()) return Promise.resolve(false)
  const guard = deferredTimer<boolean>(10 * SECOND)
  if (appState.memorySnapShotLoaded) void refresh(force).finally(() => guard.resolve(true))
  // Nothing is asked before the last run's settings are back.
  else void loadMemorySnapShot()
  return guard.promise
}

async function refresh(force: boolean): Promise<void> {
  const { isProfileKnown } = mobileSettings
  const reply = await ask('refresh', force)
  if (!reply.ok && isUnreached(reply.why)) return applyHeld()
  await storeSettings({ ENTER_ODOMETER_AOBRD: lte.enterOdometerAOBRD, HIDE_M: lte.hideM })
  // What the driver has entered had to wait for the rest of his profile.
  if (!isProfileKnown && isProfileReady()) await refresh(false)
}
