/*
 * Carries the braking state from one speed reading to the next: nextBraking makes the new state
 * from the old one, and a state with a begin time goes on to noteHardStop. Without the setting, a
 * clocked-in day and driving duty, a reading is skipped and the state stays as it was.
 */
import { markRaw } from 'vue'
import { configNumber } from '../../../config/settings.ts'
import { record } from '../../../core/record.ts'
import { obdData } from '../../../records/engine/obdData.ts'
import { duty } from '../../../records/log/duty.ts'
import { DRIVING } from '../../../records/log/elogRow.ts'
import { lastPosition } from '../../../records/route/lastPosition.ts'
import { isOnEarth } from '../../fields.ts'
import { noteHardStop } from '../../hardStops.ts'
import { type Braking, brakingDetails, nextBraking } from './braking.ts'
import type { Place } from './devicePosition.ts'

const seen = record<{ braking: Braking }>(() => ({ braking: { engineEvent: [], lastBeginEngineEvent: 0 } }))

export function watchBraking(Time: number, place?: Place): void {
  if (!configNumber('REGISTER_BEHAVIOR_CHANGES_V2') || !duty.dayClockedIn || duty.currentDuty !== DRIVING)
    return
  const { lat, lon } =
    place && isOnEarth(place.lat, place.lon) ? place : { lat: lastPosition.lat, lon: lastPosition.lon }
  const threshold = configNumber('ENGINE_SPEED_THRESHOLD')
  seen.braking = markRaw(
    nextBraking(seen.braking, { Time, speed: obdData.lastTruckSpeed, lat, lon }, threshold),
  )
  // The function reads the state when it is called, not when it is handed over.
  if (seen.braking.lastBeginEngineEvent)
    noteHardStop(() => brakingDetails(seen.braking.engineEvent, threshold))
}
