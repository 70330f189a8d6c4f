// What the carrier reads beside each position that the phone posts.
import { getPeopleID, getUserKey, hasDriver } from '../../config/signIn.ts'
import { SECOND } from '../../core/text/units.ts'
import { isDST } from '../../core/time/clock.ts'
import { formatDate, msToHHMM } from '../../core/time/dateTexts.ts'
import { getCountry } from '../../places/outlines.ts'
import type { QueuedPosition } from '../../platform/senses/backgroundPosition.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { duty } from '../../records/log/duty.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { getCalcSpeed } from '../motionSpeed.ts'

/** The carrier is told this in place of a driver's id while nobody is signed in. */
export const NOBODY = -100
const UNKNOWN_PERSON = -1

/** Nobody is signed in, and the phone still tells now and then where its truck is. */
export const pingsForNobody = () => !hasDriver() && tabletPair.pingMinutes !== 0

/** Tells whose a position is: the driver's key, which no log may show, his id, and the hours that he has left. */
export function getPostKey(): string {
  const person = pingsForNobody() ? NOBODY : getPeopleID()
  return [isDST(), getUserKey(), person, ...getHoursStatus()].join(',')
}

/** The same at the start of a run, which pings for nobody yet. */
export const getFirstPostKey = () => (hasDriver() ? getPostKey() : [isDST(), '', UNKNOWN_PERSON].join(','))

export const isOfPresentDriver = (postKey: unknown) =>
  hasDriver() && Number(String(postKey).split(',')[2]) === getPeopleID()

/** The key under which a position was recorded may have been replaced since: the server would never take it. */
export function withPresentKey(position: QueuedPosition): QueuedPosition {
  if (!isOfPresentDriver(position.K) || !getUserKey()) return position
  return { ...position, K: String(position.K).split(',').with(1, getUserKey()).join(',') }
}

/** Nothing before the rules have been asked: no hours known is not the same as no hours left. */
function getHoursStatus(): (string | number)[] {
  const country = getCountry(lastPosition.lat, lastPosition.lon)
  const hours = country === 'US' ? hoursLeft.us : hoursLeft.canadian
  const { driveHoursRemaining, shiftHoursRemaining = 0, cycleHoursRemaining = 0, lastCycleReset } = hours
  if (!hasDriver() || driveHoursRemaining === undefined) return []
  const owesBreak = country === 'US' && hoursLeft.nextBreak > 0 && !agExemption.currExempt
  return [
    country,
    Date.now() / SECOND,
    ...[driveHoursRemaining, shiftHoursRemaining, cycleHoursRemaining].map(msToHHMM),
    owesBreak ? msToHHMM(hoursLeft.nextBreak) : 0,
    lastCycleReset ? formatDate(lastCycleReset, 'MM/DD/YYYY HH:mm:ss') : '',
  ]
}

/** Speed, rpm, odometer, truck, duty, and when the odometer was read. */
export const engineExtras = () => extrasOf(obdData.lastTruckSpeed, obdData.lastTruckRpm)

/** The same for a service that starts; without an odometer the duty is all that it tells. */
export const extrasAtStart = () => (getCurrentOdometer() ? engineExtras() : `0,0,0,0,${duty.currentDuty},0`)

/** The same; without an engine device, the phone tells the speed. */
export const pingExtras = () =>
  engineHeard() === 'talks' ? extrasOf(obdData.rawSpeed, obdData.lastTruckRpm) : extrasOf(getCalcSpeed(), 0)

function extrasOf(speed: number, rpm: number): string {
  const { lastTruckDistanceTimeStamp: readAt } = obdData
  const readSecond = readAt ? Math.floor(readAt / SECOND) : ''
  return [
    speed,
    rpm,
    getCurrentOdometer() ?? '',
    routeData.routeTractorID,
    duty.currentDuty,
    readSecond,
  ].join(',')
}
