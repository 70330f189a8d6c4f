import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_JOBRATE_LOG } from '../../core/commands.ts'
import type { QueueTable } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import type { JobratelogRow } from '../../records/rows/route/jobratelog.ts'
import { textOf } from '../../server/fields.ts'
import { request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'

/** When the message that a timer has begun last ran into a time-out. It may still reach the carrier for a minute. */
const runningNews = record(() => ({ lostAt: 0 }))
const ARRIVES_WITHIN = MINUTE

const rates = uploader<JobratelogRow>({
  // Another driver's times wait until he signs in on this phone again.
  select: () =>
    db.read('SELECT rowid, * FROM jobratelog WHERE peopleid = ? ORDER BY starttimer', [getPeopleID()]),
  send: ({ rateid, starttimer, stoptimer, startlat, startlon, stoplat, stoplon }) =>
    request(SEND_JOBRATE_LOG, {
      RATEID: rateid,
      STARTTIMER: starttimer,
      STOPTIMER: stoptimer,
      STARTLAT: startlat,
      STARTLON: startlon,
      STOPLAT: stoplat,
      STOPLON: stoplon,
    }),
  // The row of a running timer stays: its end must still be sent.
  async acknowledge(row, { STOPTIMER }) {
    if (row.stoptimer === null || ['', '0'].includes(textOf(STOPTIMER))) return false
    // The message of the timer's begin may still arrive, and would start it again at the carrier. So the end is sent once more.
    if (timeSince(runningNews.lostAt) < ARRIVES_WITHIN) return false
    return (await db.transact([whereUnchanged('DELETE FROM jobratelog', row)])).ok
  },
  failed({ detail }, { stoptimer }) {
    if (stoptimer === null && detail === 'time-out') runningNews.lostAt = Date.now()
  },
})

export const uploadJobRateLog = (): Promise<void> => rates.upload()

export const billedTimesQueue: QueueTable = {
  table: 'jobratelog',
  name: 'Billed times',
  upload: uploadJobRateLog,
  holdsDriver: 'for a minute',
  supportNumber: 9,
  lasts: ['starttimer', 'stoptimer'],
}
