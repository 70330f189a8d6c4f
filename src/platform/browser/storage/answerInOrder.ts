import { refused, type Tried } from '../../tried.ts'
import { ALIVE } from './askInOrder.ts'

type Answer = Tried<unknown, string>

/** Runs in a worker, and answers the messages that `askInOrder` sends from the page. */
export function answerInOrder<Message>(answer: (message: Message) => Answer | Promise<Answer>): void {
  const untilTheEnd = () => {
    postMessage(ALIVE)
    return new Promise(() => undefined)
  }
  // Fails in a browser that gives the page no storage. Then the page can't see the worker's end, and goes without.
  navigator.locks.request(self.name, untilTheEnd).catch(() => undefined)

  addEventListener('message', async ({ data }: MessageEvent<Message>) => {
    try {
      postMessage(await answer(data))
    } catch (fault) {
      postMessage(refused('failed', String(fault)))
    }
  })
}
