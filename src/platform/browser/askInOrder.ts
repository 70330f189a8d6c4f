import { pending } from '../pending.ts'
import { refused, type Tried } from '../tried.ts'

type Answer = Tried<unknown, string>

/** Asks a worker that answers each message once, in the order in which they came. */
export function askInOrder(worker: Worker) {
  const waiting: ((answer: Answer) => void)[] = []

  worker.onmessage = ({ data }: MessageEvent<Answer>) => waiting.shift()?.(data)
  worker.onerror = ({ message }) => {
    for (const settle of waiting.splice(0)) settle(refused('failed', message))
  }

  return <Value, Reason extends string>(message: unknown): Promise<Tried<Value, Reason | 'failed'>> => {
    const { promise, settle } = pending<Answer>()
    waiting.push(settle)
    worker.postMessage(message)
    return promise as Promise<Tried<Value, Reason | 'failed'>>
  }
}
