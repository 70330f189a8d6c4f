import { stringToBytes } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'

const eLogPrinter = 'BlueTooth Printer'
const SERVICE = 'E7810A71-73AE-499D-8C15-FAA9AEF0C3F2'
const PAPER = { service: SERVICE, characteristic: 'BEF8D6C9-9C21-4C9E-B632-BD58C1009F9F' }
/** Characters that the printer takes at once. */
const PIECE = 20

/** Calls `found` with the address of each printer that answers within ten seconds. In a browser the officer picks one from a list. */
export async function findPrinter(found: (address: string) => void): Promise<void> {
  const { bluetoothLe } = phone
  const services = [SERVICE]
  if (bluetoothLe?.choose) {
    const picked = await bluetoothLe.choose({ names: [eLogPrinter], services })
    if (picked) found(picked.id)
  } else if (await bluetoothLe?.isEnabled())
    await bluetoothLe?.scan({ seconds: 10, services }, ({ id, name }) => name === eLogPrinter && found(id))
  else deviceLog('printElog: failed finding printers')
}

/** Connects, calls `text`, prints it and disconnects, so that other phones can use the printer. */
export async function printOn(
  address: string,
  text: () => Promise<string>,
): Promise<'printed' | 'no printer' | 'broke off'> {
  const { bluetoothLe } = phone
  if (!bluetoothLe || !address) return 'no printer'
  const connected = await bluetoothLe.connect(address, () => undefined)
  if (!connected.ok) return 'no printer'
  try {
    const isWritten = await write(await text(), (bytes) =>
      bluetoothLe.write(address, PAPER, bytes, 'unanswered'),
    )
    // The printer doesn't confirm what it gets: the last pieces may still be on their way.
    await wait(SECOND)
    return isWritten ? 'printed' : 'broke off'
  } finally {
    await bluetoothLe.disconnect(address)
  }
}

async function write(text: string, send: (bytes: Uint8Array) => Promise<{ ok: boolean }>): Promise<boolean> {
  for (let start = 0; start < text.length; start += PIECE) {
    const piece = text.slice(start, start + PIECE)
    if (!(await send(stringToBytes(piece))).ok) return false
    deviceLog(`str = ${piece}`)
    await wait(10)
  }
  return true
}
