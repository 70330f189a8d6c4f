import { computed, ref } from 'vue'
import { linkedEngine, ownTruck, whoseEngine } from '../../config/lookups/whoseEngine.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { validateVin } from '../../core/text/validation.ts'
import { kindOf } from '../../engine/iosix/lineKinds.ts'
import { parseLiveLine } from '../../engine/iosix/live/liveLine.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { isHeldToTruck, isItPaired, isOfRouteTruck } from '../devices/fobCheck.ts'
import { deviceNamed, forgetLastLink, forgetModem, mayRideAlong } from '../devices/nearDevices.ts'
import { linkState } from '../linkState.ts'
import '../texts.ts'

/**
 * For a link that runs: asked with each piece of its text, before the engine hears it. The route may have changed its
 * truck since, and a VIN tells more than a serial. What isn't known ends no link, nor what rides along where any device may.
 */
export function watchForOtherTruck(serial: string): (lines: string) => boolean {
  const vin = ref('')
  // A browser tells no serial.
  const isOther = computed(
    () => whoseEngine({ ...(serial ? { serial } : linkedEngine()), vin: vin.value }) === 'other',
  )
  const isBarred = computed(
    () =>
      isHeldToTruck() && (isOther.value || (serial !== '' && isItPaired() !== '' && !isOfRouteTruck(serial))),
  )
  return (lines) => {
    if (!vin.value) noteVin(lines.split('\r\n').map(vinOf).find(validateVin) ?? '')
    if (appState.adminMode || !ownTruck()) return false
    const isLeft = isBarred.value || (isOther.value && !mayRideAlong(serial))
    if (isLeft) {
      forgetModem()
      forgetLastLink()
    }
    return isLeft
  }

  function noteVin(told: string): void {
    vin.value = told
    const device = deviceNamed(serial)
    if (device && told) device.vin = told
  }
}

export function refusePick(): void {
  linkState.chosenByDriver = undefined
  raisePrompt({ title: text('link.device'), msg: text('link.otherTruck'), buttons: ['Ok'] })
}

function vinOf(line: string): string {
  const live = kindOf(line) === 'live' ? parseLiveLine(line) : 'malformed'
  return live === 'malformed' ? '' : live.vin.toUpperCase()
}
