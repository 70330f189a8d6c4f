import { deviceFamily } from '../../engine/iosix/targetFirmware.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'

/** An old device has two halves of program memory. New firmware goes into the half that it doesn't run from. */
export type Slot = 1 | 2
export type Image = { name: string; bytes: Uint8Array }

const NAMES = {
  V1: (version: string, slot: Slot) => `${version}.user${slot}.2048.new.3.bin`,
  V2: (version: string) => `ELDv2-${version}.bin`,
  V5: (version: string) => `ELDv5-${version}.bin`,
}

/** The firmware of this version, which the phone fetched with the job list. Undefined if the file is missing or empty. */
export async function readImage(version: string, slot: Slot = 1): Promise<Image | undefined> {
  // The server's text becomes part of a path and of a request: only plain characters may stand in it.
  if (!/^[A-Za-z0-9_-][A-Za-z0-9._-]*$/.test(version)) return undefined
  const name = NAMES[deviceFamily()](version, slot)
  addToLog(`SOCKET: Reading File:${name}`)
  const read = await phone.files.readBytes(`cache/${name}`)
  return read.ok && read.value.length > 0 ? { name, bytes: read.value } : undefined
}
