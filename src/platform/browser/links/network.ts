/*
 * Works out the kind of network from what the browser tells, and calls listeners when that kind
 * changes. Being offline outranks what the connection object says.
 */
import type { Network, NetworkKind } from '../../links/network.ts'
import { listen } from '../events.ts'

/** TypeScript doesn't know these yet, nor do some browsers. */
type Connection = EventTarget & { type?: string; effectiveType?: string }
const connection = (): Connection | undefined => (navigator as { connection?: Connection }).connection

const KINDS: Record<string, NetworkKind> = { wifi: 'wifi', ethernet: 'ethernet', none: 'none' }
/** A browser names a cellular network after the speed that it measures. */
const SPEEDS: Record<string, NetworkKind> = { 'slow-2g': '2g', '2g': '2g', '3g': '3g', '4g': '4g' }

export function browserNetwork(): Network {
  function kind(): NetworkKind {
    if (!navigator.onLine) return 'none'
    // A browser without this object leaves both texts empty, which ends as 'unknown'.
    const { type = '', effectiveType = '' } = connection() ?? {}
    // A 'cellular' type with '3g' gives '3g', while a type that the table lacks, such as
    // 'bluetooth', gives 'unknown'.
    return (type === 'cellular' ? SPEEDS[effectiveType] : KINDS[type]) ?? 'unknown'
  }

  return {
    kind,
    onChange(listener) {
      let last = kind()
      const tell = () => {
        const now = kind()
        // Going offline can fire both 'offline' and 'change'. The comparison lets only the first
        // of them through.
        if (now !== last) listener(now)
        last = now
      }
      const stops = [listen(window, ['online', 'offline'], tell), listen(connection(), ['change'], tell)]
      return () => {
        for (const stop of stops) stop()
      }
    },
  }
}
