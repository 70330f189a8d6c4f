import { refused, type Tried } from '../../tried.ts'
import { ALIVE } from './askInOrder.ts'

type Answer = Tried<unknown, string>

/** The worker's side of `askInOrder`. */
export function answerInOrder<Message>(answer: (message: Message) => Answer | Promise<Answer>): void {
  const untilTheEnd = () => {
    postMessage(ALIVE)
    return new Promise(() => undefined)
  }
  // A browser that keeps nothing for a page has no locks either.
  navigator.locks.request(self.name, untilTheEnd).catch(() => undefined)

  addEventListener('message', async ({ data }: MessageEvent<Message>) => {
    try {
      postMessage(await answer(data))
    } catch (fault) {
      postMessage(refused('failed', String(fault)))
    }
  })
}
