import { expect, test, vi } from 'vitest'
import { type Fortnight, tell } from './fortnight.ts'

const COMES = 'drives to the yard; gets into Truck 118; signs in'

/** `TEXTS=12 npx vitest run sim/fortnight/historiesO` tells them all to a carrier that drops who said a duty. */
const DROPS = 'the carrier keeps twelve texts; '
const isDropped = process.env.TEXTS === '12'

/** What is told falsely then. docs/carrier.md names what can't be known. */
const FALSE_THEN = [
  // Has the office written a note at a rest that a phone had filled, or made a rest of work?
  'his office notes something today at 10:00',
  // A rest that he enters on the next phone goes on there. Is all of it his word, or only what he entered?
  'signs in on his other phone; enters off duty for today 10:00-12:00',
  // What follows on his phones where the office has made a rest of a duty?
  'his office makes sleeper of today 7:05; his phone sleeps until 12:00',
  'his office makes sleeper of yesterday 0:05; signs in on his other phone; enters on duty',
  // Which of his entries on two phones is the later one?
  'signs in on his other phone; enters sleeper for today 7:15-8:30',
]

/** A test for each: what a driver, Dale, does from 6:05 on a Tuesday. Without a device, only his phones can tell it. In the comments, "he" is Dale. */
export function hold(histories: string[]): void {
  for (const history of histories) {
    const isFalse = isDropped && FALSE_THEN.some((steps) => history.includes(steps))
    test(history, { fails: isFalse }, async () => {
      const Dale = `${COMES}; ${isDropped ? DROPS : ''}${history}`
      await holds({ make: 'none', begins: '2026-06-09T06:00:20', lives: { Dale } })
    })
  }
}

/** A test for each: `so` tells what the log must have. */
export const holdAll = (histories: (Fortnight & { so: string })[]) => test.each(histories)('$so', holds)

/** Every reader of their logs is told the truth. */
export async function holds(fortnight: Fortnight): Promise<void> {
  vi.spyOn(console, 'debug').mockReturnValue()
  const { story, faults } = await tell(fortnight)
  if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
}
