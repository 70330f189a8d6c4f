import { addToLog, engineLink } from '../../records/engine/engineLink.ts'
import { isUpdateStarting } from '../linkState.ts'
import { ble } from './connection.ts'

/** Restarts the connected device. The carrier's request for it stands until the command has gone out. */
export async function restartDevice(): Promise<void> {
  const line = ble.connection?.line
  if (!line || isUpdateStarting()) return
  addToLog('SOCKET: iOSixReset: RESET')
  const before = engineLink.lastIosixBLEReset
  // Noted at once, or the next record would ask for a second restart.
  engineLink.lastIosixBLEReset = Date.now()
  const isSent = await line.write('RESET')
  addToLog(`SOCKET: iOSixReset ${isSent ? 'pass' : 'fail'}`)
  if (isSent) engineLink.isBleResetOrdered = false
  else engineLink.lastIosixBLEReset = before
}
