/*
 * Does the storing part of a certification. `bringUpToDate` has to run first, while the day can
 * still change. `certifyDay` then gives `lockElog` a callback that completes the rows, together
 * with the signature and the edit note to store alongside, and turns the answer into a
 * `Certified`.
 */
import type { Signature } from '../../core/screen/signature.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { lockElog } from '../../elog/certification.ts'
import { eldEdit } from '../../elog/events/eldEvents.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { getViolations } from '../../hos/violations.ts'
import { insertSignature } from '../../inspection/signature/signatureRow.ts'
import type { Refusal } from '../../recording/tellUnstored.ts'
import { OF_LOG_DAY } from '../../records/rows/inspection/signature.ts'
import { vehicleOf } from './dayVehicle.ts'
import { wholeDay } from './wholeDay.ts'

export const STATEMENT =
  'I hereby certify that my data entries and my record of duty status for this 24-hour period are true and correct.'

/** Fills gaps and computes violations. Call before the day is certified: afterwards neither changes. */
export async function bringUpToDate(day: number): Promise<void> {
  // Gaps come first, so that the violations are computed from the filled day.
  await fillEldGaps(day, { force: true })
  await getViolations(day, { force: true })
}

export type Certified = 'changed' | 'incomplete' | Refusal

/** Completes, signs and locks the day in one transaction, so that the log can't grow between them. */
export async function certifyDay(
  day: number,
  { filePath, sigJobContact, signedAt = Date.now() }: Omit<Signature, 'dataURL'> & { signedAt?: number },
): Promise<Certified> {
  const { odometer, truck } = vehicleOf(day)
  // Carries the callback's finding out to the end, where it tells two kinds of 'unchanged' apart.
  let whole: DayRow[] | undefined
  const outcome = await lockElog(day, {
    odometer,
    assetid: truck,
    complete(rows) {
      // Works on the rows that `lockElog` hands over, not on those a caller checked earlier, so a
      // gap that has appeared since then still stops the certification.
      whole = wholeDay(rows, day)
      return whole
    },
    alongside: [
      insertSignature({
        sigtype: OF_LOG_DAY,
        signedAt,
        rectime: day,
        filePath,
        sigJobContact,
      }),
      eldEdit(`Certifying Log for ${formatDate(day, 'MM/DD/YYYY')}`, { logDate: day }),
    ],
  })
  // 'unchanged' alone gives no reason. If the rows were whole, it is reported as 'locked'; if not,
  // as 'incomplete'.
  if (outcome !== 'unchanged') return outcome
  return whole ? 'locked' : 'incomplete'
}
