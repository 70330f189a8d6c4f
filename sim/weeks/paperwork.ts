import { isDuty, isSigned, pastDays, rowsText, serverDay } from './audit.ts'
import { DUTIES } from './happenings.ts'
import { note, timeText, type Week } from './week.ts'

/** The driver certifies some of the open days, and the office changes some others. */
export async function doPaperwork(week: Week): Promise<void> {
  for (const day of pastDays(week)) {
    if (isSigned(week, day)) await keepSigned(week, day)
    else if (week.random.chance(50)) await week.random.oneOf([certify, editInOffice])(week, day)
  }
}

async function keepSigned({ app, signed }: Week, day: number): Promise<void> {
  if (!signed.has(day)) signed.set(day, rowsText(await app.readDay(day)))
}

export async function certify(week: Week, day: number): Promise<void> {
  note(week, `certifies ${timeText(day)}: ${await week.app.lockElog(day)}`)
  await keepSigned(week, day)
}

/** The office changes a duty of a past day. The phone hears of that when it next sends the day. */
async function editInOffice(week: Week, day: number): Promise<void> {
  const { random, carrier, driver, diary, app } = week
  const rows = serverDay(week, day)
  const edited = random.oneOf(rows.filter(isDuty))
  const { starttime, endtime } = edited
  // The carrier would turn a violation at that time into a duty, too.
  if (rows.some((row) => row !== edited && row.starttime <= starttime && starttime < row.endtime)) return
  const duty = random.oneOf(DUTIES)
  note(week, `office makes ${duty} of the duty at ${timeText(starttime)}`)
  carrier.officeEdits(driver.id, starttime, { DUTYSTATUS: duty })
  diary.correct(starttime, endtime, duty)
  await app.queueAgain(day, day)
}
