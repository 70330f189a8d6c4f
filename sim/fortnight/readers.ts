// An officer reads the driver's days on the screen, on paper and in the file.
import { formatDate } from '../../src/core/time/dateTexts.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { timeText } from '../weeks/week.ts'
import { type Drive, sumOf } from './diary.ts'
import type { Person, World } from './world.ts'

const DUTIES = ['Off Duty', 'Sleeping', 'Driving', 'On Duty']

type Day = { day: number; rows: LogRow[]; drives: Drive[] }

/** `rows`: the day's duties at the carrier. `drives`: those of that day. The screen shows each day; paper and file are asked for the last. */
export async function officerFaults(
  { clock, carrier }: World,
  { app, hands }: Person,
  days: Day[],
): Promise<string[]> {
  const faults: string[] = []
  for (const { day, rows, drives } of days) {
    const due = {
      duties: rows.map(
        ({ STARTTIME, DUTYSTATUS }) => `${formatDate(STARTTIME, 'HH:mm')} ${DUTIES[DUTYSTATUS]}`,
      ),
      miles: sumOf(drives.map(({ miles: [begin, end] }) => end - begin)),
    }
    const compare = (reader: string, found: { duties: string[]; miles: number }) => {
      const what = `${timeText(day).split(' ')[0]} ${reader}`
      if (String(found.duties) !== String(due.duties))
        faults.push(`${what} reads ${found.duties}, not ${due.duties}`)
      // Each drive's odometers are whole miles.
      if (Math.abs(found.miles - due.miles) > 1 + drives.length)
        faults.push(`${what} reads ${found.miles} miles, not ${Math.round(due.miles)}`)
    }
    compare('the officer', await hands.onScreen(day))
    if (day !== days.at(-1)!.day) continue
    const opened = { phone: app!.phone, time: clock as never, server: carrier }
    compare('the paper', await hands.onPaper(opened, day))
    const file = await hands.inFile(opened, day)
    compare('the file', file)
    faults.push(...file.faults)
  }
  return faults
}
