/*
 * Finds the adapter that the serial link should use and hands it to connect.ts, which opens the
 * link. `connectAdapter` keeps a remembered adapter that is still paired, else lets the driver
 * choose among the paired ones, else searches. The outcome goes through the settings: an adapter
 * is remembered first, and `start` then reads its address there.
 */
import { OBD_ADAPTER } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { busy, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { translate } from '../../core/text/translate.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { hasChooser } from '../../link_wifi_ble/linkState.ts'
import type { SerialRoad } from '../../link_wifi_ble/serialRoad.ts'
import type { SerialDevice } from '../../platform/links/bluetoothSerial.ts'
import { phone } from '../../platform/phone.ts'
import { routeData } from '../../records/route/routeData.ts'
import { forgetAdapter, isCandidate, pairedAdapters, rememberAdapter } from './adapters.ts'
import { queueCommand } from './commandQueue.ts'
import { askForBluetooth, serialClient, start, stop } from './connect.ts'
import { isTaken, serial } from './serialState.ts'

const { after, cancel } = ownTimers()

export const bluetoothSerial: SerialRoad = {
  start,
  stop,
  connectAdapter,
  // Only for an adapter that takes text commands. While the same question still waits in the
  // queue, it isn't added again.
  askSpeed: () => serial.openFor === OBD_ADAPTER && queueCommand('010D1', 3 * SECOND),
}

/** Finds the truck's adapter and connects it, unless one is connected. `byTap`: the driver has tapped for just that. */
export async function connectAdapter({ byTap = false } = {}): Promise<void> {
  if (isTaken() || routeData.coDriverNotDriving) return
  const client = await serialClient()
  if (!client || !(await askForBluetooth())) return
  const adapters = await pairedAdapters()
  // Undefined means that the phone couldn't tell its paired devices. Only an empty list leads on
  // to a search.
  if (!adapters) return
  if (adapters.some(({ address }) => address === configText('MODEM_ADDRESS'))) return start()
  // The remembered adapter isn't paired any more. If the driver then chooses none, no old address
  // is left to connect to.
  await forgetAdapter()
  if (adapters.length > 0) await choose(adapters)
  // After any tap, a browser lets the app open its chooser. It must not come up at the sign-in, where nobody asked for it.
  else if (byTap || !hasChooser()) await discover()
}

async function choose(adapters: SerialDevice[]): Promise<void> {
  const labels = adapters.map(({ name, address }) => `${name} - ${address}`)
  const title = translate('Choose the OBD Device that is plugged in to your vehicle.')
  const sheet = phone.dialogs.actionSheet(title, labels)
  after('close the chooser', 10 * SECOND, sheet.close)
  // Makes `isTaken` true, so that no retry picks the first paired adapter while the sheet is open.
  serial.isChoosing = true
  const index = await sheet.answer
  // Must be reset before `start`, which would otherwise find the link taken and do nothing.
  serial.isChoosing = false
  cancel('close the chooser')
  deviceLog(`buttonIndex = ${index}`)
  // Answers count from 1: 2 means `adapters[1]`. An answer of 0 finds no adapter and ends the
  // choice.
  const chosen = adapters[index - 1]
  if (!chosen) return
  await rememberAdapter(chosen)
  await start()
}

async function discover(): Promise<void> {
  busy.modalMessage = translate('Searching for Plugin . . .')
  let found: SerialDevice | undefined
  try {
    found = (await phone.bluetoothSerial!.discover()).find(isCandidate)
  } catch {
    return deviceLog('Failed Looking for paired devices')
  } finally {
    modalHideTry()
  }
  // The driver has just closed the browser's chooser himself: no message is needed.
  if (!found && hasChooser()) return
  if (!found) return showMessage('No OBD Devices were found.', 'ENGINE CONNECTOR', 'Ok')
  // Found by a search, but not chosen by the driver: he pairs it in the phone's settings, and
  // after his Ok everything begins again with the paired devices.
  if (!found.isChosen) {
    phone.bluetoothSerial!.openSettings?.()
    await showMessage('Tap Ok to continue . . .', 'ENGINE CONNECTOR', 'Ok')
    return connectAdapter()
  }
  await rememberAdapter(found)
  await start()
}
