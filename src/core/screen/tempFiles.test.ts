/*
 * Writes files to a simulated phone, then reads and removes them through the functions for
 * temporary files.
 */
import { expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { usePhone } from '../../platform/phone.ts'
import { getFileContentAsBase64, removeSignatureFile } from './tempFiles.ts'

test('a picture is read as a data URL, and removed from the temporary folder whatever its path said', async () => {
  const phone = simulatedPhone()
  usePhone(phone)
  const file = 'cache/tempfiles/1717400000000.png'
  await phone.files.write(file, Uint8Array.of(0x89, 0x50, 0x4e, 0x47))
  await phone.files.write('cache/other/1717400000000.png', 'another')
  expect(await getFileContentAsBase64(file)).toBe('data:image/png;base64,iVBORw==')

  await removeSignatureFile('')
  // The name after the last slash is "..", which would lead out of the temporary folder, so
  // nothing is removed.
  await removeSignatureFile('cache/other/..')
  // Just the name counts: the picture in `cache/tempfiles` goes, and its namesake in the folder
  // that the path gives stays.
  await removeSignatureFile('file:///cache/other/1717400000000.png')
  expect(await getFileContentAsBase64(file)).toBe('')
  expect((await phone.files.list('cache/other')).ok).toBe(true)
  expect(await phone.files.readText('cache/other/1717400000000.png')).toMatchObject({ value: 'another' })
})
