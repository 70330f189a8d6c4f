import { tuning } from '../core/build.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { signal } from '../core/signal.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue, timeSince } from '../core/time/timeSince.ts'
import { phone } from '../platform/phone.ts'
import type { Fix } from '../platform/senses/position.ts'
import type { Stop } from '../platform/stop.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { locationAccess } from '../records/route/locationAccess.ts'
import { saveGISFromBackground } from './intake.ts'
import { extrasAtStart } from './post/postFields.ts'
import { addExtras, type PostExtras, serviceOptions } from './serviceOptions.ts'
import { handedIn, isFromTheFuture, keepAsLast } from './track/keepPosition.ts'

const { cancel, every } = ownTimers()

const WATCHDOG = 'position service watchdog'
const POLLING = 'position polling'
const LONGEST_SILENCE = 2 * MINUTE

/** True: the phone can't tell where it is. False: it can again. */
export const locationFailed = signal<boolean>()

export const positionServiceStarted = signal()

/** Changes the fields that go to the carrier with each position. */
export async function setGPSConfig(extras: PostExtras): Promise<void> {
  addExtras(extras)
  await phone.backgroundPosition?.configure(serviceOptions())
}

/** The same for values that change every few seconds. They aren't worth a write to the phone's disk. */
export async function refreshGPSConfig(extras: PostExtras): Promise<void> {
  addExtras(extras)
  await phone.backgroundPosition?.refresh(serviceOptions())
}

/** `startedAt`: 0 while the position service is stopped. */
const service = record(() => ({ startedAt: 0 }))

/** Starts the position service anew. It runs in the berth, too: the driver may drive off without ending his Sleeper. */
export async function restartBgGeo(): Promise<void> {
  await bgGeoStop()
  if (duty.currentDuty === SLEEPER) {
    await setGPSConfig({ p: extrasAtStart() })
    await phone.backgroundPosition?.start()
    return
  }
  startBackgroundLocating('Load Mobile')
  await bgGeoStart()
}

export async function bgGeoStart(): Promise<void> {
  deviceLog('bgGeo: Starting the Background GIS')
  const startedAt = Date.now()
  service.startedAt = startedAt
  every(WATCHDOG, MINUTE, restartWhenSilent)
  positionServiceStarted.emit()
  await setGPSConfig({ p: extrasAtStart() })
  // The service may have been stopped, or started anew, meanwhile.
  if (service.startedAt !== startedAt) return
  if (phone.backgroundPosition) await phone.backgroundPosition.start()
  else watchFromScreen()
}

export async function bgGeoStop(): Promise<void> {
  deviceLog('bgGeo: Stopping the Background GIS')
  cancel(WATCHDOG)
  service.startedAt = 0
  stopWatching()
  await phone.backgroundPosition?.stop()
}

/** Starts the service anew if it has told no position for two minutes while the driver is at work: it may have died. */
async function restartWhenSilent(): Promise<void> {
  const signs = [handedIn.lastTabletPosition?.receivedAt ?? 0, service.startedAt]
  if (duty.currentDuty <= SLEEPER || signs.some((at) => !isDue(at, LONGEST_SILENCE))) return
  deviceLog('There was a problem starting the Background GIS')
  await bgGeoStop()
  await bgGeoStart()
}

let stopWatching: Stop = () => undefined

/** For a phone without a position service: it tells its position only while the app is on the screen. */
function watchFromScreen(): void {
  let latest = 0
  const hear = (fix: Fix) => {
    if (Math.abs(fix.at - latest) < tuning.locationInterval) return
    latest = fix.at
    hearPosition(fix)
  }
  stopWatching = phone.position?.watch(hear, () => locationFailed.emit(true)) ?? stopWatching
}

export function hearPosition(fix: Fix): void {
  locationFailed.emit(false)
  locationAccess.isDenied = false
  if (isFromTheFuture(fix)) {
    deviceLog(`The position service is ahead of the clock: ${fix.at}`)
    void restartBgGeo()
  } else saveGISFromBackground(fix)
}

/** Asks for a position if none has come for a while, until `stopBackgroundGetLocation`. */
export function startBackgroundLocating(source: string): void {
  every(POLLING, tuning.pollingPeriod, () => {
    const silence = timeSince(lastPosition.at)
    deviceLog(`Started from ${source}: getCurrentPosition TIME = ${silence}`)
    if (duty.currentDuty > SLEEPER && silence > tuning.pollingPeriod / 2) void getBackgroundPoint()
  })
}

export function stopBackgroundGetLocation(): void {
  cancel(POLLING)
}

/** Asks for one position, which becomes the phone's last one. */
export async function getBackgroundPoint(): Promise<void> {
  const fix = await getCurrentGpsPos()
  if (fix) keepAsLast(fix)
}

const WISH = { timeoutMs: 30 * SECOND, oldestMs: 5 * SECOND, accuracyMeters: 10, samples: 3, keep: true }

/** Asks for one position. It is recorded and posted like the others. Undefined if the phone can't tell it. */
export async function getCurrentGpsPos(): Promise<Fix | undefined> {
  const { backgroundPosition, position } = phone
  const isOff = backgroundPosition && !(await backgroundPosition.state()).enabled
  if (isOff && tabletPair.pingMinutes !== 0) void backgroundPosition.start()
  const found = backgroundPosition
    ? await backgroundPosition.current(WISH)
    : await position?.current({ ...WISH, highAccuracy: true })
  locationAccess.isDenied = found?.ok === false && found.why === 'not allowed'
  if (!found?.ok) {
    deviceLog(`A location error occurred clocking in: ${found?.why ?? 'no position on this phone'}`)
    return undefined
  }
  if (!backgroundPosition) hearPosition(found.value)
  return found.value
}

/** Asks for one position without the position service: it is neither recorded nor posted. */
export async function getGeolocationCoordinates({
  timeoutMs = 10 * SECOND,
  highAccuracy = false,
} = {}): Promise<Fix | undefined> {
  const found = await phone.position?.current({ timeoutMs, oldestMs: 0, highAccuracy })
  if (found?.ok) return found.value
  deviceLog('Not Resolved as expected: null')
  return undefined
}

/** For a driver who waits for his position: where the phone is now becomes its last one. */
export async function takeFreshPosition(): Promise<void> {
  const fix = await getGeolocationCoordinates()
  if (fix) keepAsLast(fix)
}
