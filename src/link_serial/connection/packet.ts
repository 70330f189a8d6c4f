/** The first byte of each packet, in both directions. */
export const SYNC = 0x7d

/** A command to the framed device: its letter, its parameters, and their sum with the high byte first. */
export function framedPacket(letter: string, parameters: ArrayLike<number>): Uint8Array {
  const body = [SYNC, letter.charCodeAt(0), parameters.length, ...Array.from(parameters)]
  const sum = body.reduce((total, byte) => total + byte, 0)
  return Uint8Array.from([...body, sum >> 8, sum])
}
