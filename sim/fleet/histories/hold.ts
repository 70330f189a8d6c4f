// Short histories of drivers with several phones, or with an office that changes their logs. Whatever happens, the logs tell in the end
// what each driver did. In the histories and their comments, "he" is Dale.
import { expect, test, vi } from 'vitest'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { settle } from '../run.ts'
import { tell } from '../steps.ts'

/** A test for each: "takes A; 7:00; on duty; takes B". */
export function hold(histories: string[]): void {
  test.each(histories.map((history) => history.replaceAll(/\s+/g, ' ')))('%s', async (history) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    const fleet = await tell(history)
    const faults = await settle(fleet, todayMidnight())
    const told = faults.map(({ kind, text }) => `${kind}: ${text}`)
    if (told.length > 0) expect.fail(['', ...fleet.story, '', ...told].join('\n'))
  })
}
