import { db } from '../../config/db.ts'
import { SEND_JOBRATE_LOG } from '../../core/commands.ts'
import type { JobratelogRow } from '../../records/rows/route/jobratelog.ts'
import { textOf } from '../../server/fields.ts'
import { request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'

const rates = uploader<JobratelogRow>({
  select: () => db.read('SELECT rowid, * FROM jobratelog ORDER BY starttimer'),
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
  // Of a running timer the carrier only learns that it runs: without its row, nobody would bill its end.
  async acknowledge(row, { STOPTIMER }) {
    if (row.stoptimer === null || ['', '0'].includes(textOf(STOPTIMER))) return false
    return (await db.transact([whereUnchanged('DELETE FROM jobratelog', row)])).ok
  },
})

/** Sends the billed times. */
export const uploadJobRateLog = (): Promise<void> => rates.upload()
