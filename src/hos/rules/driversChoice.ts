import { db } from '../../config/db.ts'
import { chosenCycle, chosenRestart, getCurrentCountry } from '../../config/facts/ruleChoices.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { HOUR } from '../../core/text/units.ts'
import { DRIVING, LEFT_RADIUS, ON_DUTY } from '../../records/log/elogRow.ts'
import { cycleOf, restartOf } from './cycleTable.ts'

/** The limit of the driver's cycle in ms; 0 without a cycle. */
export const cycleLimit = () => (cycleOf(chosenCycle(getCurrentCountry()))?.hours ?? 0) * HOUR

/** Hours off duty that begin the driver's next cycle; 0 where none does. */
export const restartHours = () => restartOf(chosenRestart(getCurrentCountry())) ?? 0

/** How many hours are missing until the driver's last work lies `hours` back; 0 when it does. */
export async function cycleResetTimeRemaining(hours: number): Promise<number> {
  const now = Date.now()
  const [worked] = await db.read<{ endtime: number }>(
    `SELECT endtime FROM elog WHERE peopleid = ? AND status IN (${DRIVING}, ${ON_DUTY}) AND endtime > ?
     ORDER BY endtime DESC LIMIT 1`,
    [getPeopleID(), now - hours * HOUR],
  )
  return worked ? Number((hours - (now - worked.endtime) / HOUR).toFixed(2)) : 0
}

/** Whether the driver left the short-haul radius on that log day. */
export async function hasLeftRadius(day: number): Promise<boolean> {
  const rows = await db.read('SELECT 1 FROM elog WHERE peopleid = ? AND status = ? AND logdate = ? LIMIT 1', [
    getPeopleID(),
    LEFT_RADIUS,
    day,
  ])
  return rows.length > 0
}
