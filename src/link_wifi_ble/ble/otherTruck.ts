import { computed, ref } from 'vue'
import { getAssetIDFromOVin, getAssetOVinDVinFromID } from '../../config/lookups/assets.ts'
import { validateVin } from '../../core/text/validation.ts'
import { kindOf } from '../../engine/iosix/lineKinds.ts'
import { parseLiveLine } from '../../engine/iosix/live/liveLine.ts'
import { appState } from '../../records/app/appState.ts'
import { isHeldToTruck, isItPaired, isOfRouteTruck, isOtherTrucks, ownTruck } from '../devices/fobCheck.ts'

/**
 * For a link that runs: asked with each piece of its text, before the engine hears it. The route may have changed its
 * truck since, and a browser tells no serial: there the engine's VIN must do. What isn't known ends no link.
 */
export function watchForOtherTruck(serial: string): (lines: string) => boolean {
  const vin = ref('')
  const isOther = computed(() => {
    if (appState.adminMode || !ownTruck() || !isHeldToTruck()) return false
    if (serial) return isOtherTrucks(serial) || (isItPaired() !== '' && !isOfRouteTruck(serial))
    return getAssetIDFromOVin(vin.value) > 0 && getAssetOVinDVinFromID(ownTruck()) !== `-${vin.value}`
  })
  return (lines) => {
    if (!serial && !vin.value) vin.value = lines.split('\r\n').map(vinOf).find(validateVin) ?? ''
    return isOther.value
  }
}

function vinOf(line: string): string {
  const live = kindOf(line) === 'live' ? parseLiveLine(line) : 'malformed'
  return live === 'malformed' ? '' : live.vin.toUpperCase()
}
