import type {
  Dialogs,
  PickedDate,
  PickedTime,
  Shown,
  ToastPlace,
} from '../../src/platform/handset/dialogs.ts'
import { pending } from '../../src/platform/pending.ts'

/** What the driver does with a dialog: the text of the button or item that he taps, or what he picks. */
export type DriverAnswer = string | PickedDate | PickedTime | 'dismisses'

export type OpenDialog = {
  kind: Exclude<keyof Dialogs, 'toast'>
  title: string
  message: string
  /** What the driver can press or choose. */
  choices: string[]
}

export type SimulatedDialogs = Dialogs & {
  /** The dialogs that wait for an answer, the newest last. */
  open: readonly OpenDialog[]
  toasts: { message: string; length: 'short' | 'long'; place: ToastPlace }[]
  /** Answers the newest open dialog. With none open, the answer waits for the next dialog. */
  answer(answer: DriverAnswer): void
}

type Waiting = OpenDialog & { take(answer: DriverAnswer): void }

export function simulatedDialogs(): SimulatedDialogs {
  const open: Waiting[] = []
  const prepared: DriverAnswer[] = []

  /** `read` turns what the driver does into the caller's answer. */
  function show<Answer>(
    dialog: OpenDialog,
    dismissed: Answer,
    read: (answer: Exclude<DriverAnswer, 'dismisses'>) => Answer,
  ): Shown<Answer> {
    const { promise: answer, settle } = pending<Answer>()
    const finish = (result: Answer) => {
      const place = open.indexOf(waiting)
      if (place >= 0) open.splice(place, 1)
      settle(result)
    }
    const waiting: Waiting = {
      ...dialog,
      take: (given) => finish(given === 'dismisses' ? dismissed : read(given)),
    }
    open.push(waiting)
    const next = prepared.shift()
    if (next !== undefined) waiting.take(next)
    return { answer, close: () => finish(dismissed) }
  }

  const dialogs: SimulatedDialogs = {
    open,
    toasts: [],
    answer(answer) {
      const newest = open.at(-1)
      if (newest) newest.take(answer)
      else prepared.push(answer)
    },
    alert: (message, title, button) =>
      show({ kind: 'alert', title, message, choices: [button] }, undefined, (answer) => {
        numberOf(answer, [button])
      }),
    confirm: (message, title, choices) =>
      show({ kind: 'confirm', title, message, choices }, 0, (answer) => numberOf(answer, choices)),
    toast(message, length, place) {
      dialogs.toasts.push({ message, length, place })
    },
    pick({ title, items }) {
      const choices = items.map((item) => item.text)
      return show({ kind: 'pick', title, message: '', choices }, 'cancelled', (answer) => {
        return items[numberOf(answer, choices) - 1].value
      })
    },
    pickDate: (title) =>
      show<PickedDate | 'cancelled'>(
        { kind: 'pickDate', title, message: '', choices: [] },
        'cancelled',
        (answer) => {
          if (typeof answer === 'object' && 'year' in answer) return answer
          throw new Error(`"${title}" asks for a date`)
        },
      ),
    pickTime: (title) =>
      show<PickedTime | 'cancelled'>(
        { kind: 'pickTime', title, message: '', choices: [] },
        'cancelled',
        (answer) => {
          if (typeof answer === 'object' && 'hour' in answer) return answer
          throw new Error(`"${title}" asks for a time`)
        },
      ),
    actionSheet: (title, choices) =>
      show({ kind: 'actionSheet', title, message: '', choices }, 0, (answer) => numberOf(answer, choices)),
  }
  return dialogs
}

/** Which of the choices it is, counted from 1. */
function numberOf(answer: DriverAnswer, choices: string[]): number {
  const place = typeof answer === 'string' ? choices.indexOf(answer) : -1
  if (place < 0) throw new Error(`There is no ${JSON.stringify(answer)} among ${JSON.stringify(choices)}`)
  return place + 1
}
