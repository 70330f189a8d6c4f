const SYNC = 0x7d

/** A command to the framed device: its letter, its parameters, and their sum with the high byte first. */
export function hPacket(letter: string, parameters: ArrayLike<number>): Uint8Array {
  const body = [SYNC, letter.charCodeAt(0), parameters.length, ...Array.from(parameters)]
  const sum = body.reduce((total, byte) => total + byte, 0)
  return Uint8Array.from([...body, sum >> 8, sum])
}

export const codesOf = (text: string) => Array.from(text, (character) => character.charCodeAt(0))

/** As the link's log shows them. */
export const toHexVals = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => byte.toString(16).toUpperCase().padStart(2, '0')).join(' ')
