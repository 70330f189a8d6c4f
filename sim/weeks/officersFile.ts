import { md5 } from 'hash-wasm'
import { SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { ON_DUTY, PERSONAL_CONVEYANCE, YARD_MOVE } from '../../src/records/log/elogRow.ts'
import { readEldFile } from '../officer/readEldFile.ts'
import { timeText, type Week } from './week.ts'

// Loaded before a test stops the clock: it would wait for ever.
await md5('')

/** The log's status for each event type and code of the rule. */
const STATUSES: Record<string, number> = {
  ...{ '1,1': 0, '1,2': 1, '1,3': 2, '1,4': 3 },
  ...{ '3,1': PERSONAL_CONVEYANCE, '3,2': YARD_MOVE },
}
const INTERMEDIATE = '2'

/** What is wrong with the ELD file that an officer gets at the end of the week. */
export async function faultsOfFile({ app, time, carrier }: Week): Promise<string[]> {
  const today = todayMidnight()
  const before = carrier.holdings.received.sentLogs?.length ?? 0
  const sending = app.generateEldFileEightDays({ inspectorMessage: 'Scale 7,\r\nlane “2”' })
  await time.passes(10 * SECOND)
  if ((await sending) !== 'queued') return [`The file is ${await sending}`]
  const sent = carrier.holdings.received.sentLogs?.slice(before) as { BODY: string }[]
  if (sent.length !== 1) return [`${sent.length} files came to the server`]

  const { segments, faults } = readEldFile(atob(sent[0].BODY))
  const told = segments['ELD Event List:']
    .filter(([, , , type]) => type !== INTERMEDIATE)
    .map(([, , , type, code, date, clock]) => `${STATUSES[`${type},${code}`]} ${date} ${clock}`)
  const logged: string[] = []
  for (let day = dayDelta(today, -7); day <= today; day = dayDelta(day, 1))
    for (const { status, starttime } of await app.readDay(day))
      if (status <= ON_DUTY || [YARD_MOVE, PERSONAL_CONVEYANCE].includes(status))
        logged.push(`${status} ${eventTime(starttime)}`)
  const isSame = told.join() === logged.join()
  return isSame ? faults : [...faults, `The file tells ${told}`, `The log holds ${logged}`]
}

/** "6/10 07:00:20" becomes "061026 070020": both weeks lie in 2026. */
function eventTime(time: number): string {
  const [date, clock] = timeText(time).split(' ')
  const [month, day] = date.split('/').map((part) => part.padStart(2, '0'))
  return `${month}${day}26 ${clock.replaceAll(':', '')}`
}
