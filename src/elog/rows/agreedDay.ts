import { readAgreedFrom } from '../../config/agreed.ts'
import { done, type Tried } from '../../platform/tried.ts'
import type { DayRow } from './dayRows.ts'

/** The log day on which phone and carrier last agreed: as the phone last sent it, or took it in. */
export async function agreedDay(driver: number, day: number): Promise<Tried<DayRow[] | undefined, 'failed'>> {
  const read = await readAgreedFrom<DayRow[]>('log', driver, day, day)
  return read.ok ? done(read.value[0]?.copy) : read
}
