import { deviceLog } from '../core/deviceLog.ts'

/** Guards a long operation: whoever waits for it goes on after some time, even when its owner never ends it. */
export type Guard<Value> = {
  /** False when the time ran out. */
  promise: Promise<Value | false>
  resolve: (value: Value) => void
  isPending: () => boolean
}

export function deferredTimer<Value = void>(timeOutVal: number): Guard<Value> {
  deviceLog(`Setting a deferred timer ${Date.now()}`)
  let end: (value: Value | false) => void
  let pending = true
  const promise = new Promise<Value | false>((resolve) => {
    end = resolve
  })
  const settle = (value: Value | false) => {
    pending = false
    clearTimeout(timer)
    end(value)
  }
  const timer = setTimeout(() => {
    deviceLog('deferredTimer: Had to resolve with timeout')
    settle(false)
  }, timeOutVal)
  return { promise, resolve: settle, isPending: () => pending }
}
