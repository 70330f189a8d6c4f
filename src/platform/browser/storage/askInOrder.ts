import { pending } from '../../pending.ts'
import { refused, type Tried } from '../../tried.ts'

type Answer = Tried<unknown, string>
export type Ask = <Value, Reason extends string = 'failed'>(
  message: unknown,
) => Promise<Tried<Value, Reason | 'failed'>>

export const ALIVE = 'alive'

/**
 * Starts a worker, and returns the function that asks it. The worker answers the messages in their order. A browser may end it at any time
 * without telling the page: then `ended` is called, and all open questions fail.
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
    // The worker holds the lock of this name as long as it lives. So when the page gets the lock, the worker has ended.
    else navigator.locks.request(name, () => endWith('The browser has ended the worker'))
  }

  return <Value, Reason extends string>(message: unknown) => {
    const { promise, settle } = pending<Answer>()
    worker.postMessage(message)
    waiting.push(settle)
    return promise as Promise<Tried<Value, Reason | 'failed'>>
  }
}
