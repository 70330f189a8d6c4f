import { wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { checkForFwFile } from '../../server/files/documents.ts'
import { getFirmwareServer } from '../../server/hosts/addresses.ts'
import { type BadImage, type Block, hexReader } from './hexImage.ts'

const LINES_AT_ONCE = 100

/** The image of this name, whole and checked, or why it can't be used. The phone fetches it unless it has the file. */
export async function readImage(flashFile: string): Promise<Block[] | BadImage | 'missing' | 'not named'> {
  const name = flashFile.slice(flashFile.lastIndexOf('/') + 1)
  if (name === '') return 'not named'
  if (!/^[A-Za-z0-9_-][A-Za-z0-9._-]*$/.test(name)) return 'missing'
  const file = await checkForFwFile(`${getFirmwareServer()}/app/docs/firmware/${name}`)
  const text = file && (await phone.files.readText(file))
  if (!text?.ok) return 'missing'

  const reader = hexReader()
  const lines = text.value.split('\n')
  for (let at = 0; at < lines.length; at += LINES_AT_ONCE) {
    for (const line of lines.slice(at, at + LINES_AT_ONCE)) reader.take(line)
    // A pause, in which the screen can follow the driver.
    await wait(0)
  }
  return reader.blocks()
}
