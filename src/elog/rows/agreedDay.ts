import { readAgreedFrom } from '../../config/agreed.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { done, type Tried } from '../../platform/tried.ts'
import { byLogDay } from './byLogDay.ts'
import { type DayRow, tellsTime } from './dayRows.ts'

/** The log day on which phone and carrier last agreed: as the phone last sent it, or took it in. */
export async function agreedDay(driver: number, day: number): Promise<Tried<DayRow[] | undefined, 'failed'>> {
  const read = await readAgreedFrom<DayRow[]>('log', driver, dayDelta(day, -1), dayDelta(day, 1))
  if (!read.ok) return read
  const known = read.value.find((copy) => copy.day === day)
  if (known) return done(known.copy)
  // The driver has changed his home terminal's time zone since: the copies that are kept begin at other midnights.
  const rows = read.value
    .flatMap(({ copy }) => copy.flatMap(byLogDay))
    .filter(({ logdate }) => logdate === day)
  return done(rows.some(tellsTime) ? rows : undefined)
}
