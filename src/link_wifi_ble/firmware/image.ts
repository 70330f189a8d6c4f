import { deviceFamily } from '../../engine/iosix/targetFirmware.ts'
import { phone } from '../../platform/phone.ts'
import { addToLog } from '../../records/engine/engineLink.ts'

/** Half of an old device's program memory: its new program goes into the one that it doesn't run from. */
export type Slot = 1 | 2
export type Image = { name: string; bytes: Uint8Array }

const NAMES = {
  V1: (version: string, slot: Slot) => `${version}.user${slot}.2048.new.3.bin`,
  V2: (version: string) => `ELDv2-${version}.bin`,
  V5: (version: string) => `ELDv5-${version}.bin`,
}

/** The program of this version, as it was fetched with the job list. Undefined without one that could be sent. */
export async function readImage(version: string, slot: Slot = 1): Promise<Image | undefined> {
  // It becomes part of a path, and of a line of the request.
  if (!/^[A-Za-z0-9_-][A-Za-z0-9._-]*$/.test(version)) return undefined
  const name = NAMES[deviceFamily()](version, slot)
  addToLog(`SOCKET: Reading File:${name}`)
  const read = await phone.files.readBytes(`cache/${name}`)
  return read.ok && read.value.length > 0 ? { name, bytes: read.value } : undefined
}
