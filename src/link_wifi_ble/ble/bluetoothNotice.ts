import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { getLanguageStr } from '../../i18n/language.ts'
import type { BluetoothLe } from '../../platform/links/bluetoothLe.ts'

const notice = record<{ open?: RaisedPrompt }>(() => ({}))

/** While Bluetooth is off, a notice to the driver stands. A phone that doesn't answer within a second counts as on. */
export async function checkBluetoothIsOn(radio: BluetoothLe): Promise<void> {
  const isOn = await Promise.race([radio.isEnabled(), wait(SECOND).then(() => true)])
  if (isOn) notice.open?.withdraw()
  else if (!notice.open) void tellBluetoothIsOff()
}

async function tellBluetoothIsOff(): Promise<void> {
  notice.open = raisePrompt({ title: getLanguageStr('BlueToothMustBeEnabled'), buttons: ['Continue'] })
  await notice.open.answer
  notice.open = undefined
}
