import { isSignedIn } from '../../src/config/signIn.ts'
import { MINUTE } from '../../src/core/text/units.ts'
import { secondsToHHMM } from '../../src/core/time/dateTexts.ts'
import { tellsTime } from '../../src/elog/rows/dayRows.ts'
import type { Gauge } from '../../src/hos/gauges/gauges.ts'
import { presentGauges } from '../../src/hos/gauges/presentGauges.ts'
import { todayJudged } from '../../src/hos/violations.ts'
import { duty } from '../../src/records/log/duty.ts'
import { DRIVING } from '../../src/records/log/elogRow.ts'
import { areHoursKnown } from '../../src/records/log/hoursLeft.ts'
import { type Step, shownAt } from '../../src/start/glance/glance.ts'
import { noteGlance } from '../../src/start/glance/noteGlance.ts'

export type Glances = {
  /** What the next start shows while the log opens. */
  glance?: Step[]
  /** Where that wasn't what the log told then. */
  glanceFaults: string[]
}

/** Keeps the run's glance for the next one, and holds that of the last run against what the log tells. */
export function followGlance(handset: Glances): void {
  if (handset.glance && isSignedIn()) compare(handset, handset.glance)
  noteGlance((steps, until = Number.POSITIVE_INFINITY) => {
    handset.glance = steps?.map((step) => ({ ...step, until: Math.min(step.until, until) }))
  })
}

function compare({ glanceFaults }: Glances, steps: Step[]): void {
  const [startedAt, firstDuty] = [Date.now(), duty.currentDuty]
  const seen = shownAt(startedAt, steps)
  // A start has him on duty until the truck is seen to drive.
  if (!seen || seen.duty === DRIVING) return
  if (firstDuty !== seen.duty) glanceFaults.push(`The duty is ${firstDuty}, not ${seen.duty}`)
  const stop = todayJudged.on((basis) => {
    const now = Date.now()
    // The first hours can be those of a minute that is over.
    if ((basis?.rows.findLast(tellsTime)?.endtime ?? 0) < now) return
    // In the morning the log gets its night first.
    if (!areHoursKnown() && now < startedAt + MINUTE) return
    stop()
    const [hours, present] = [shownAt(now, steps)?.hours, presentGauges(now)]
    if (hours && duty.currentDuty === firstDuty && !areAlike(hours, present))
      glanceFaults.push(`The hours are ${textOf(present)}, not ${textOf(hours)}`)
  })
}

/** A run that was killed may have told one more minute of its log. */
const areAlike = (hours: Gauge[], present: Gauge[]) =>
  hours.every(({ name, left }, index) => {
    const other = present[index]
    return name === other.name && (left === other.left || Math.abs(left! - other.left!) <= MINUTE)
  })

const textOf = (hours: Gauge[]) =>
  hours.map(({ name, left }) => `${name} ${left === undefined ? '-' : secondsToHHMM(left)}`).join(', ')
