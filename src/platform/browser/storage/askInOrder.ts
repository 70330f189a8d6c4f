import { pending } from '../../pending.ts'
import { refused, type Tried } from '../../tried.ts'

type Answer = Tried<unknown, string>
export type Ask = <Value, Reason extends string = 'failed'>(
  message: unknown,
) => Promise<Tried<Value, Reason | 'failed'>>

export const ALIVE = 'alive'

/**
 * Asks a worker that answers each message once, in the order in which they came. A browser may end it at any time, and
 * tells nobody: then `ended` is called, and what waits for an answer fails.
 */
export function askInOrder(start: (name: string) => Worker, ended: () => void): Ask {
  const name = crypto.randomUUID()
  const worker = start(name)
  const waiting: ((answer: Answer) => void)[] = []
  const { promise: end, settle: endWith } = pending<string>()

  end.then((why) => {
    worker.terminate()
    ended()
    for (const settle of waiting.splice(0)) settle(refused('failed', why))
  })
  worker.onerror = ({ message }) => endWith(message || 'The worker did not start')
  worker.onmessage = ({ data }: MessageEvent<Answer | typeof ALIVE>) => {
    if (data !== ALIVE) waiting.shift()?.(data)
    // From now on the worker has the lock of its name. Nobody else gets it while the worker lives.
    else navigator.locks.request(name, () => endWith('The browser has ended the worker'))
  }

  return <Value, Reason extends string>(message: unknown) => {
    const { promise, settle } = pending<Answer>()
    worker.postMessage(message)
    waiting.push(settle)
    return promise as Promise<Tried<Value, Reason | 'failed'>>
  }
}
