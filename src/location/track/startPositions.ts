import { watch } from 'vue'
import { setGPSStatus } from '../../config/serverContact.ts'
import { getCurrentJobID, getPeopleID, getUserKey, hasDriver } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import type { BackgroundPosition } from '../../platform/senses/backgroundPosition.ts'
import { gateOpened } from '../../records/app/gates.ts'
import { setGpsPoints } from '../../records/route/gpsList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { locationAccess } from '../../records/route/locationAccess.ts'
import { startPairingPing, startRapidPing } from '../post/pings.ts'
import { getFirstPostKey, withPresentKey } from '../post/postFields.ts'
import { hearReply } from '../post/postReply.ts'
import { isAtRest, serviceOptions } from '../serviceOptions.ts'
import { getCurrentGpsPos, hearPosition, locationFailed, setGPSConfig } from '../tracker.ts'
import { keepAsLast } from './keepPosition.ts'
import { findTown } from './lastTown.ts'
import { saveLatLon } from './savePosition.ts'

const { after } = ownTimers()

/** Call it once per run, after the settings have been loaded. From then on the app knows where it is. */
export async function startPositions(): Promise<void> {
  followDriver()
  // The last run may have ended before its last position was in the track.
  if (hasDriver()) void saveLatLon({ ...lastPosition, source: 'R' })
  void takeFirstPosition()
  startRapidPing()
  startPairingPing()
  const service = phone.backgroundPosition
  if (!service) return

  service.amendPosts(withPresentKey)
  hearService(service)
  watch(isAtRest, () => setGPSConfig({}))
  after('position after the start', 5 * SECOND, getCurrentGpsPos)
  // The service may still be running since the last run, with that run's options.
  await service.stop()
  const options = serviceOptions()
  await service.configureAnew({
    ...options,
    extras: { ...options.extras, K: getFirstPostKey() },
    notification: { title: 'ELD', text: 'Active' },
    desiredAccuracy: 'highest',
    headers: { 'Content-Type': 'application/json' },
    postTimeoutMs: 5 * MINUTE,
  })
}

/** If another driver signs in, the track on the screen is cleared, and positions go to the carrier with his key. */
function followDriver(): void {
  watch(getPeopleID, () => setGpsPoints([]), { flush: 'sync' })
  watch(getUserKey, () => setGPSConfig({}))
}

function hearService(service: BackgroundPosition): void {
  service.onPosition(hearPosition)
  service.onFailure((why) => {
    deviceLog(`bgGeo: ${why}`)
    locationFailed.emit(true)
  })
  service.onProviderChange((isOn) => {
    setGPSStatus(!isOn)
    locationAccess.isDenied = !isOn
  })
  service.onPosted(({ status, text, body }) => {
    if (status === 200) hearReply(text, body.K)
  })
  service.onHeartbeat(() => {
    deviceLog('Firing bgGeo Heartbeat')
    void service.changePace(true)
    after('position after a heartbeat', 20 * SECOND, getCurrentGpsPos)
  })
}

/** Looks up the town early, so that the duty pop-up can name it. If the phone tells no position, the last run's counts. */
async function takeFirstPosition(): Promise<void> {
  const fix = await phone.position?.current({ timeoutMs: 30 * SECOND, oldestMs: 0, highAccuracy: true })
  if (fix?.ok && keepAsLast(fix.value) && getCurrentJobID()) void saveLatLon({ ...fix.value, source: 'F' })
  await gateOpened('deferredLogin')
  await findTown()
}
