import { db } from '../../../config/db.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { record } from '../../../core/record.ts'
import { raisePrompt } from '../../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import { timeSince } from '../../../core/time/timeSince.ts'
import { text } from '../../../i18n/text.ts'
import { jobListWanted } from '../../../location/post/postReply.ts'
import { getELDSummary } from '../../../papers/summaries/daySummaries.ts'
import { referenceLists } from '../../../records/carrier/referenceLists.ts'
import { NEW_STOP } from '../../../records/rows/route/unscheduledstop.ts'
import { noteRefusal } from '../../../server/lists/localIDs.ts'
import { whereUnchanged } from '../../../server/uploader.ts'
import { carriedOn } from '../carriedOn.ts'
import type { WaitingChange } from './routeChanges.ts'

/** How long the carrier may take to make the route of a day that the phone has begun by itself. */
const PATIENCE = 5 * MINUTE

const state = record(() => ({
  /** Since when a change has waited for the carrier's route of its day, by `queuedAt`. */
  missing: new Map<number, number>(),
  routeCameAt: 0,
  askedAt: 0,
}))

/** The carrier's route days have come. */
export function noteRoute(): void {
  state.routeCameAt = Date.now()
}

/** Asks the carrier for the routes that these changes wait for. A change whose route hasn't come after five minutes is given up. */
export async function seekRoutes(waiting: WaitingChange[]): Promise<void> {
  const lost = waiting.filter(
    ({ queuedAt }) => state.routeCameAt - (state.missing.get(queuedAt) ?? Infinity) > PATIENCE,
  )
  for (const change of lost) {
    deviceLog(`Removing stray unscheduledstop record ${change.queuedAt}`)
    if (change.stopID) noteRefusal(change.stopID)
  }
  await db.transact(lost.map((change) => whereUnchanged('DELETE FROM unscheduledstop', change.row)))
  // The driver is told of the stops that he added himself, and not of those that the app took over from the day before.
  const carried = carriedOn()
  tellLost(lost.filter(({ type, stopID }) => type === NEW_STOP && !carried.includes(stopID ?? 0)))

  state.missing = new Map(
    waiting.map(({ queuedAt }) => [queuedAt, state.missing.get(queuedAt) ?? Date.now()]),
  )
  if (waiting.length === lost.length || timeSince(state.askedAt) < MINUTE) return
  state.askedAt = Date.now()
  jobListWanted.emit()
  // The carrier may send no stops of past days. Their routes' ids stand in the summaries.
  void getELDSummary({ checkLast: true })
}

function tellLost(stops: WaitingChange[]): void {
  if (stops.length === 0) return
  const nameOf = (id: number | null) =>
    referenceLists.activejobs.find(({ JobID }) => JobID === id)?.JobName ?? 'a stop'
  const list = stops
    .map(({ jobid, stoptime }) => `${nameOf(jobid)} on ${formatDate(stoptime, 'MM/DD/YYYY')}`)
    .join(', ')
  const msg = text('Your carrier has no route for that day and was not told of: {0}', list)
  raisePrompt({ title: 'STOP NOT ADDED', msg, buttons: ['Ok'] })
}
