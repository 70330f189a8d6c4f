export const singleHexVal = (byte: number) => byte.toString(16).toUpperCase().padStart(2, '0')
export const toHexVals = (bytes: Uint8Array) => Array.from(bytes, singleHexVal).join(' ')

/** The data of a Bluetooth advertisement in hex, without the two bytes that name the maker. */
export const ab2str = (buffer: ArrayBuffer) =>
  Array.from(new Uint8Array(buffer).subarray(2), singleHexVal).join('')

export const stringToBytes = (text: string) =>
  Uint8Array.from({ length: text.length }, (_, index) => text.charCodeAt(index))

export function concatTypedArrays(first: Uint8Array, second: Uint8Array): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}
