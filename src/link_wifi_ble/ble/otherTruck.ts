import { computed, ref } from 'vue'
import { linkedEngine, ownTruck, whoseEngine } from '../../config/lookups/whoseEngine.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { validateVin } from '../../core/text/validation.ts'
import { kindOf } from '../../engine/iosix/lineKinds.ts'
import { parseLiveLine } from '../../engine/iosix/live/liveLine.ts'
import { appState } from '../../records/app/appState.ts'
import { isHeldToTruck, isOfRouteTruck, listedDevice } from '../devices/fobCheck.ts'
import { deviceNamed, forgetLastLink, forgetModem, mayRideAlong } from '../devices/nearDevices.ts'
import { linkState } from '../linkState.ts'

/**
 * For a link that runs. The returned function takes each piece of the device's text before `engine/` reads it, and tells
 * whether the link must end because the device sits in another truck. `checkFob` let it pass at the start, but the driver
 * may have taken another truck since, and the VIN in the text tells more than a serial.
 * The link stays up if nobody knows the device's truck. If the carrier allows any device, it also stays up with another
 * truck's device that rides along.
 */
export function watchForOtherTruck(serial: string): (lines: string) => boolean {
  const vin = ref('')
  // A browser may not tell the serial.
  const isOther = computed(
    () => whoseEngine({ ...(serial ? { serial } : linkedEngine()), vin: vin.value }) === 'other',
  )
  const isBarred = computed(
    () =>
      isHeldToTruck() &&
      (isOther.value || (serial !== '' && listedDevice() !== '' && !isOfRouteTruck(serial))),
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

  function noteVin(heardVin: string): void {
    vin.value = heardVin
    const device = deviceNamed(serial)
    if (device && heardVin) device.vin = heardVin
  }
}

export function refusePick(): void {
  linkState.chosenByDriver = undefined
  raisePrompt({ title: 'Engine device', msg: 'This device is not in your truck.', buttons: ['Ok'] })
}

function vinOf(line: string): string {
  const live = kindOf(line) === 'live' ? parseLiveLine(line) : 'malformed'
  return live === 'malformed' ? '' : live.vin.toUpperCase()
}
