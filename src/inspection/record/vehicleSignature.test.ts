/*
 * Takes `signVehicleRecord` through four attempts on a simulated day: signed, refused by the
 * database, left without ink, and signed again. Only the first and the last may leave a row.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { pageStack, popPage } from '../../core/screen/pages/pageStack.ts'
import type { Signature } from '../../core/screen/signature.ts'
import { MINUTE } from '../../core/text/units.ts'
import { refused } from '../../platform/tried.ts'
import { signVehicleRecord } from './vehicleSignature.ts'

test('a signature is told by its time once the phone has stored it', async () => {
  const { driver, phone, server, time } = await simulatedDay()
  server.goesAway()
  const opened = Date.now()
  /** Without ink, the driver leaves the pad. */
  const signs = async (filePath?: Signature['filePath']) => {
    if (filePath) await phone.files.write(filePath, new Uint8Array([1]))
    const signing = signVehicleRecord(() => opened)
    // The minute keeps the time of signing apart from `opened`, so mixed-up columns would show in
    // the rows.
    await time.passes(MINUTE)
    // Taken before the page is popped, while its options can still be reached on the stack.
    const { signed } = pageStack.pages.at(-1)!.options as { signed: (signature?: Signature) => void }
    await popPage()
    signed(filePath ? { dataURL: '', filePath, sigJobContact: '' } : undefined)
    return signing
  }
  const first = await signs('storage/tempfiles/1.png')

  const { transact } = db
  // Refuses only the batch that inserts a signature; other writes still reach the real `transact`.
  const full = vi
    .spyOn(db, 'transact')
    .mockImplementation(async (statements) =>
      statements.some(({ sql }) => sql.includes('INTO signature')) ? refused('failed') : transact(statements),
    )
  // Set beforehand, because the call waits for this message to be closed.
  driver.answers('Close')
  expect(await signs('storage/tempfiles/2.png')).toBeUndefined()
  full.mockRestore()
  expect(await signs()).toBeUndefined()

  const last = await signs('storage/tempfiles/3.png')
  expect(await db.read('SELECT sigtype, pictime, rectime, filepath FROM signature')).toEqual([
    { sigtype: '3', pictime: first, rectime: opened, filepath: 'storage/tempfiles/1.png' },
    { sigtype: '3', pictime: last, rectime: opened, filepath: 'storage/tempfiles/3.png' },
  ])
})
