/*
 * Tells the kind of connection, on request or when it changes.
 */
import type { Stop } from '../stop.ts'

export type NetworkKind = 'none' | 'wifi' | 'ethernet' | '2g' | '3g' | '4g' | '5g' | 'unknown'

export type Network = {
  kind(): NetworkKind
  onChange(listener: (kind: NetworkKind) => void): Stop
}
