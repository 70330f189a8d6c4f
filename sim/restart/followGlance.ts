import { isSignedIn } from '../../src/config/signIn.ts'
import { MINUTE } from '../../src/core/text/units.ts'
import { msToHHMM } from '../../src/core/time/dateTexts.ts'
import { tellsTime } from '../../src/elog/rows/dayRows.ts'
import type { Gauge } from '../../src/hos/gauges/gauges.ts'
import { presentGauges } from '../../src/hos/gauges/presentGauges.ts'
import { todayJudged } from '../../src/hos/violations.ts'
import { duty } from '../../src/records/log/duty.ts'
import { DRIVING } from '../../src/records/log/elogRow.ts'
import { areHoursKnown } from '../../src/records/log/hoursLeft.ts'
import type { Step } from '../../src/start/glance/glance.ts'
import { noteGlance } from '../../src/start/glance/noteGlance.ts'
import { shownAt } from '../../src/start/glance/testing/shownAt.ts'

export type Glances = {
  /** What the next start shows until the log is open. */
  glance?: Step[]
  /** Each time that it showed something else than the log told afterwards. */
  glanceFaults: string[]
}

/** Keeps this run's glance for the next start. Compares the glance that the last run left with what the log tells now. */
export function followGlance(handset: Glances): void {
  if (handset.glance && isSignedIn()) compare(handset, handset.glance)
  noteGlance((steps, until = Number.POSITIVE_INFINITY) => {
    handset.glance = steps?.map((step) => ({ ...step, until: Math.min(step.until, until) }))
  })
}

function compare({ glanceFaults }: Glances, steps: Step[]): void {
  const [startedAt, firstDuty] = [Date.now(), duty.currentDuty]
  const seen = shownAt(startedAt, steps)
  // After a start the app has the driver on duty until it sees the truck drive, so "Driving" can't be compared.
  if (!seen || seen.duty === DRIVING) return
  if (firstDuty !== seen.duty) glanceFaults.push(`The duty is ${firstDuty}, not ${seen.duty}`)
  const stop = todayJudged.on((basis) => {
    const now = Date.now()
    // The first hours after a start may still be those of the last minute.
    if ((basis?.rows.findLast(tellsTime)?.endtime ?? 0) < now) return
    // At the first start of a day the night is written into the log before the hours are known.
    if (!areHoursKnown() && now < startedAt + MINUTE) return
    stop()
    const [hours, present] = [shownAt(now, steps)?.hours, presentGauges(now)]
    if (hours && duty.currentDuty === firstDuty && !areAlike(hours, present))
      glanceFaults.push(`The hours are ${textOf(present)}, not ${textOf(hours)}`)
  })
}

/** The hours may differ by a minute, which a run had told its log before it was killed, but not its glance. */
const areAlike = (hours: Gauge[], present: Gauge[]) =>
  hours.every(({ name, left }, index) => {
    const other = present[index]
    return name === other.name && (left === other.left || Math.abs(left! - other.left!) <= MINUTE)
  })

const textOf = (hours: Gauge[]) =>
  hours.map(({ name, left }) => `${name} ${left === undefined ? '-' : msToHHMM(left)}`).join(', ')
