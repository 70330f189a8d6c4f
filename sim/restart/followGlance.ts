import { isSignedIn } from '../../src/config/signIn.ts'
import { MINUTE } from '../../src/core/text/units.ts'
import { secondsToHHMM } from '../../src/core/time/dateTexts.ts'
import { tellsTime } from '../../src/elog/rows/dayRows.ts'
import type { Gauge } from '../../src/hos/gauges/gauges.ts'
import { presentGauges } from '../../src/hos/gauges/presentGauges.ts'
import { todayJudged } from '../../src/hos/violations.ts'
import { duty } from '../../src/records/log/duty.ts'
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
  noteGlance((steps) => {
    handset.glance = steps
  })
}

function compare({ glanceFaults }: Glances, steps: Step[]): void {
  const firstDuty = duty.currentDuty
  const seen = shownAt(Date.now(), steps)
  if (!seen) return
  if (firstDuty !== seen.duty) glanceFaults.push(`The duty is ${firstDuty}, not ${seen.duty}`)
  const stop = todayJudged.on((basis) => {
    const now = Date.now()
    // The first hours can be those of a minute that is over.
    if ((basis?.rows.findLast(tellsTime)?.endtime ?? 0) < now) return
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
