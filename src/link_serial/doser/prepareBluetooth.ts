import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { serialClient } from '../connection/connect.ts'
import { saveToActionLog, showDoserMessage } from './actionLog.ts'
import { doser } from './quor.ts'

export async function findDosers(): Promise<void> {
  const client = await serialClient()
  try {
    const paired = (await client?.paired()) ?? []
    doser.pairedDosers = paired.filter(({ name }) => name?.includes('QUOR'))
    doser.prepared = doser.pairedDosers.length > 0
  } catch {
    // The phone can't tell now. The dosers that it told before may still be there.
  }
}

/** Asks the driver to switch Bluetooth on and to pair a doser, where that is needed. False if Bluetooth stays off. */
export async function prepareBluetooth({ immediate = false } = {}): Promise<boolean> {
  const pause = immediate ? 1 : 2 * SECOND
  await findDosers()
  await wait(pause)
  if (!(await isEnabled())) return false
  await wait(pause)
  if (!doser.prepared) {
    const message =
      'When the Bluetooth Settings page appears tap on "QUOR 1000" to pair your tank. When it has completed tap the back button.'
    await showDoserMessage(message, 'BLUETOOTH', 'Close')
    phone.bluetoothSerial?.openSettings?.()
  }
  return true
}

async function isEnabled(): Promise<boolean> {
  const client = await serialClient()
  if (!client) return false
  if (!(await client.isEnabled())) {
    void saveToActionLog('Bluetooth is not enabled. You must enable it to use your dosing tank')
    if (!(await client.enable()).ok) {
      const message = 'Bluetooth enable failed. You must enable it to use your dosing tank'
      await showDoserMessage(message, 'BLUETOOTH', 'Close')
      return false
    }
    await findDosers()
  }
  void saveToActionLog('Bluetooth is enable')
  return true
}
