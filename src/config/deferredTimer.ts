import { deviceLog } from '../core/deviceLog.ts'
import { pending } from '../platform/pending.ts'

/** Bounds the wait for a long operation: who awaits `promise` goes on after the timeout, even if nobody ever calls `resolve`. */
export type Guard<Value> = {
  /** False when the time ran out. */
  promise: Promise<Value | false>
  resolve: (value: Value) => void
}

export function deferredTimer<Value = void>(timeOutVal: number): Guard<Value> {
  deviceLog(`Setting a deferred timer ${Date.now()}`)
  const { promise, settle } = pending<Value | false>()
  const end = (value: Value | false) => {
    clearTimeout(timer)
    settle(value)
  }
  const timer = setTimeout(() => {
    deviceLog('deferredTimer: Had to resolve with timeout')
    end(false)
  }, timeOutVal)
  return { promise, resolve: end }
}
