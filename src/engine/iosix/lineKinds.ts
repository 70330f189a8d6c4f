/** The data streams, with the device's feature index. Index 2 is its Wi-Fi, which is no stream. */
export const STREAMS = [
  { idx: 0, tag: 'Fuel:' },
  { idx: 1, tag: 'Diagnostic:' },
  { idx: 3, tag: 'Driver:' },
  { idx: 4, tag: 'Engine:' },
  { idx: 5, tag: 'Transmission:' },
  { idx: 6, tag: 'Emissions:' },
]

export const streamOf = (text: string) => STREAMS.find(({ tag }) => text.includes(tag))

/** The text behind "Data: ". */
export const bodyOf = (text: string) => text.slice(6)

export type LineKind = 'buffer' | 'record' | 'debug' | 'stream' | 'live' | 'flash' | 'unknown'

export function kindOf(text: string): LineKind {
  if (text.includes('Buffer:')) return 'buffer'
  if (text.includes('Record:')) return 'record'
  if (text.includes('DEBUG:')) return 'debug'
  if (streamOf(text)) return 'stream'
  if (/^[01]?,/.test(bodyOf(text))) return 'live'
  return /Flash(:| Successful| Not Ready)/.test(text) ? 'flash' : 'unknown'
}
