// Short histories of drivers with several phones, or with an office that changes their logs. Whatever happens, the logs tell in the end
// what each driver did. In the histories and their comments, "he" is Dale.
import { expect, test, vi } from 'vitest'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { settle } from '../run.ts'
import { tell } from '../steps.ts'

/** `TEXTS=12 npx vitest run sim/fleet/histories` tells them all to a carrier that drops who said a duty. */
const DROPS = 'the carrier keeps twelve texts; '
const isDropped = process.env.TEXTS === '12'

/** What is told falsely then. docs/carrier.md names what can't be known. */
const FALSE_THEN = [
  // Has the office written a note at a rest that a phone had filled, or made a rest of work?
  'the office notes something on what he did today at 10:00; was on duty today 9:00-11:04',
  // A rest that he enters on the next phone goes on there. Is all of it his word, or only what he entered?
  'takes B; enters off duty 10:00-12:00',
  'takes B; enters sleeper for yesterday 17:00-20:02',
  // What follows on his phones where the office has made a rest of a duty?
  'the office turns the on duty into sleeper; 12:00; takes B; takes A',
  'the office turns yesterday into sleeper; takes B; enters on duty for yesterday 9:30-10:30',
  // Which of his entries on two phones is the later one?
  'enters off duty 7:30-8:00; takes B; enters sleeper 7:15-8:30',
]

/** A test for each: "takes A; 7:00; on duty; takes B". */
export function hold(histories: string[]): void {
  for (const told of histories) {
    const history = (isDropped && !told.includes(DROPS) ? DROPS : '') + told.replaceAll(/\s+/g, ' ')
    const isFalse = isDropped && FALSE_THEN.some((steps) => history.includes(steps))
    test(history, { fails: isFalse }, async () => {
      vi.spyOn(console, 'debug').mockReturnValue()
      const fleet = await tell(history)
      const faults = await settle(fleet, todayMidnight())
      const lines = faults.map(({ kind, text }) => `${kind}: ${text}`)
      if (lines.length > 0) expect.fail(['', ...fleet.story, '', ...lines].join('\n'))
    })
  }
}
