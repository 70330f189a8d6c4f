export const singleHexVal = (byte: number) => byte.toString(16).toUpperCase().padStart(2, '0')
export const toHexVals = (bytes: Uint8Array) => Array.from(bytes, singleHexVal).join(' ')

/** The data of a Bluetooth advertisement in hex, without the two bytes that name the maker. */
export const hexOfAdvertised = (buffer: ArrayBuffer) =>
  Array.from(new Uint8Array(buffer).subarray(2), singleHexVal).join('')

export function concatTypedArrays(first: Uint8Array, second: Uint8Array): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}

/** The low eight bits of each character. A plain loop, for speed: a log of two weeks is converted here. */
export function stringToBytes(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length)
  for (let place = 0; place < text.length; place++) bytes[place] = text.charCodeAt(place)
  return bytes
}

/** Only for short texts, as a device's packet: a long one would overflow the stack. */
export const bytesToString = (bytes: Uint8Array): string =>
  // Not `...bytes`, which would make an object of each byte.
  String.fromCharCode.apply(undefined, bytes as unknown as number[])

export const fromBase64 = (text: string) => stringToBytes(atob(text))

export function toBase64(bytes: Uint8Array): string {
  let characters = ''
  for (const byte of bytes) characters += String.fromCharCode(byte)
  return btoa(characters)
}
