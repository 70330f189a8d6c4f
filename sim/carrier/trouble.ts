import { wait } from '../../src/core/time/timers.ts'

/** What the phone gets for an answer; undefined when the line is dead. */
export type Answer =
  string | { status: number; text: string /** The content type of a file. */; type?: string } | undefined

/** What a truck stop's Wi-Fi says to everybody who hasn't signed in to it. */
const WIFI_LOGIN =
  '<!doctype html><html><title>Free Wi-Fi</title><body><form>Room number <input></form></body></html>'

type Work = () => Answer

const TROUBLES = {
  /** Answers, but `ms` later. */
  slow: async (work: Work, ms: number) => {
    await wait(ms)
    return work()
  },
  down: () => undefined,
  refuses: () => JSON.stringify({ RESULT: 'FAIL', MSG: 'The office is closed for maintenance.' }),
  'rejects keys': () => JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'FAIL' }),
  'wi-fi login': () => WIFI_LOGIN,
  breaks: () => ({ status: 500, text: 'Internal Server Error' }),
  /** Stores what was sent, but the phone never hears of it. */
  'loses replies': (work: Work) => {
    work()
    return undefined
  },
} satisfies Record<string, (work: Work, ms: number) => Answer | Promise<Answer>>

export type Trouble = {
  kind: keyof typeof TROUBLES
  ms?: number
  command?: number | number[]
  times?: number
}

export function troubles() {
  let current: Trouble | undefined

  const meets = (command: number) =>
    current !== undefined && [current.command ?? command].flat().includes(command) && (current.times ?? 1) > 0

  return {
    /** Replaces whatever trouble there was. Without an argument there is none any more. */
    suffer(trouble?: Trouble): void {
      current = trouble && { ...trouble }
    },
    async through(command: number, work: Work): Promise<Answer> {
      if (!current || !meets(command)) return work()
      const { kind, ms = 5000, times } = current
      if (times !== undefined) current.times = times - 1
      return TROUBLES[kind](work, ms)
    },
  }
}
