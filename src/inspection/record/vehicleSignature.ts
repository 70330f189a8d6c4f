import { db } from '../../config/db.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import { signal } from '../../core/signal.ts'
import { OF_VEHICLE } from '../../records/rows/inspection/signature.ts'
import { insertSignature } from '../signature/signatureRow.ts'

export const vehicleRecordSigned = signal()

/**
 * Asks for the signature on a vehicle's record: an inspection, a purchase of fuel, a repair. `timeOfRecord` is read when
 * the signature has been given. Answers with the time of the signature, by which the record names it. Undefined if
 * nobody signed, or the phone couldn't store it.
 */
export async function signVehicleRecord(
  timeOfRecord: () => number,
  signer = '',
): Promise<number | undefined> {
  const signature = await askForSignature({ elogSignature: !signer, sigJobContact: signer })
  if (!signature) return undefined

  const pictime = Date.now()
  const stored = await db.transact([
    insertSignature({ ...signature, sigtype: OF_VEHICLE, signedAt: pictime, rectime: timeOfRecord() }),
  ])
  if (!stored.ok) {
    await showMessage(
      'There was a problem saving your signature, please try again.',
      'SIGNATURE PROBLEM',
      'Close',
    )
    return undefined
  }
  deviceLog('Wrote Pro Sig to DB from sig page for inspection')
  vehicleRecordSigned.emit()
  return pictime
}
