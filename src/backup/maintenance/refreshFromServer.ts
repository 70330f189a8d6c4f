// Fetches half a year of the log and of the engine's records from the carrier.

import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { type Fetched, getMissingDrivingRecsFromServer } from '../../recording/unidentified/serverRecords.ts'
import { routeData } from '../../records/route/routeData.ts'
import { downloadLog } from '../../upload/log/logDownload.ts'

/**
 * Reloads old data from the carrier once the driver has agreed and the phone is online. The log
 * comes first, in eleven windows requested together; the engine's records follow one day at a
 * time, for the trucks in the route manifest. A log window that fails is passed over, while
 * trouble with the engine's records can end the run with a text, shown after the overlay is gone.
 */
const { cancel, every } = ownTimers()

const LIMIT = 2 * MINUTE
/** Days before today. Each download brings the named day and the two weeks before it. The last two weeks come at each start. */
const NEWEST_DAYS = Array.from({ length: 11 }, (_, index) => 169 - 15 * index)
const FAILURES_PASSED_OVER = 5

const ERROR_NUMBERS = { 'not stored': 1, refused: 2, 'no answer': 3, 'no network': 4 } satisfies Record<
  Exclude<Fetched, 'done'>,
  number
>

export async function refreshFromServer(): Promise<void> {
  const question =
    'This will perform a refresh of missing log data from the server. It can take 5 - 10 minutes in some cases. Would you like to continue?'
  if ((await confirmMessage(question, 'REFRESH FROM SERVER', ['Refresh', 'Cancel'])) !== 1) return
  if (!checkConnection()) {
    const msg = 'You must be connected to the internet to download the logs.'
    await modalShowMessage({ title: 'No Internet', msg, buttons: ['Ok'] })
    return
  }
  let trouble: string | undefined
  try {
    await reloadLog()
    trouble = await reloadEngineRecords()
  } finally {
    modalHideTry()
  }
  if (trouble) await modalShowMessage({ title: 'REFRESH', msg: trouble, buttons: ['Ok'] })
}

const OVERLAY = 'overlay of the refresh'

async function reloadLog(): Promise<void> {
  const show = () => modalShowTry('Refreshing . . . ')
  show()
  // Other downloads hide the overlay when they end, so it is shown again and again.
  every(OVERLAY, SECOND, show)
  const windows = NEWEST_DAYS.map((back) => {
    const day = dayDelta(todayMidnight(), -back)
    deviceLog(`reload6Months: ${formatDate(day, 'MM/DD/YYYY')}`)
    return Promise.race([downloadLog(day), wait(LIMIT)])
  })
  // A window that fails or takes longer than two minutes holds up nothing: this waits until each
  // has ended or been given up, and drops the results.
  await Promise.allSettled(windows)
  // Must come before the caller hides the overlay, or the timer would show it again within a
  // second.
  cancel(OVERLAY)
}

/** Answers with what went wrong, for the driver to read. A few requests without an answer don't count. */
async function reloadEngineRecords(): Promise<string | undefined> {
  // The manifest's keys are the days as text. A truck number of 0 or one that isn't a number drops
  // the day, as `NaN > 0` is false.
  const days = Object.entries(routeData.manifest)
    .map(([day, { RouteTracktorID }]) => ({ day: Number(day), truck: Number(RouteTracktorID) }))
    .filter(({ truck }) => truck > 0)
  let failures = 0
  for (const [done, { day, truck }] of days.entries()) {
    modalShowTry(`Refreshing . . . ${percentOf(Math.max(0, done - 1), days.length)}%`)
    const outcome = await Promise.race([
      getMissingDrivingRecsFromServer(truck, day, { getAllRecords: true }),
      wait(LIMIT),
    ])
    // Each outcome is a text that isn't empty, so a falsy one means that the time limit came
    // first. That ends the run at once, without counting as a failure.
    if (!outcome)
      return 'The refresh from the server timed out. Please make sure you have a strong internet connection and try again'
    // The count runs over the whole refresh, not over failures in a row: five requests without an
    // answer are skipped, the sixth ends the run. Other failures end it at the first.
    if (outcome === 'no answer') failures++
    if (outcome === 'done' || (outcome === 'no answer' && failures <= FAILURES_PASSED_OVER)) continue
    const failed = `${formatDate(day, 'MM-DD-YYYY')} (err=${ERROR_NUMBERS[outcome]})`
    deviceLog(`reload6Months: failed for ${failed}`)
    return `The refresh from the server failed for ${failed}. Please make sure you have a strong internet connection and try again`
  }
}

const percentOf = (done: number, all: number) => Math.min(100, Math.floor((100 * done) / all))
