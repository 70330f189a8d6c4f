// Asks a driver who was at work what he did while the app didn't run.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundNextXMin, todayMidnight } from '../../core/time/clock.ts'
import { timeOfDay } from '../../core/time/dateTexts.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isAssumed, saidAt } from '../../elog/rows/claim.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { turns } from '../../platform/turns.ts'
import { engineHeard, remembersDrives } from '../../records/engine/engineHeard.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { answerExpected, SHORTEST_PAUSE } from '../../records/log/pause.ts'
import { routeData } from '../../records/route/routeData.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { isUnheard, isUnsaid, tellUntold } from './tellUntold.ts'
import { isTodayReady } from './todayReady.ts'

const question = record<{ asked?: RaisedPrompt }>(() => ({}))

/** One question after the other: the app may have ended twice in a short time. */
const inTurn = turns()

/** `main`: the likeliest answer. A quick tap must not make a rest of his work, nor work of his drive. */
type Question = { since: number; main: Duty; isOpen: typeof isUnsaid }

/** Asks what the last run has left open. After a night it doesn't any more: the log's repair fills the time. */
export async function askUntold(): Promise<void> {
  const since = configNumber('DAY_BEGUN_UNTOLD')
  if (since < todayMidnight() && Date.now() - since > SHORTEST_NIGHT)
    await storeSettings({ DAY_BEGUN_UNTOLD: 0 })
  else await inTurn(() => ask({ since, main: duty.chosenDuty, isOpen: isUnsaid }))
}

/** If another prompt takes the question's place, or the app restarts, the driver is asked again. */
async function ask(about: Question): Promise<void> {
  const { since, main, isOpen } = about
  const today = todayMidnight()
  const driver = getPeopleID()
  question.asked = raisePrompt({
    title: 'LOG IS NOT UP TO DATE',
    msg:
      since === today
        ? 'Your log has not been updated since midnight? What duty status should it be set to?'
        : text(
            'Your log has not been updated from {0} to {1}? What duty status should it be set to?',
            timeOfDay(since),
            timeOfDay(Date.now()),
          ),
    buttons: ['Off Duty', 'Sleeper', 'Driving', 'On Duty'],
    main,
  })
  const askedAt = Date.now()
  const { button } = await question.asked.answer
  if (driver !== getPeopleID()) return
  if (button === 0) return ask(about)
  const did = (button - 1) as Duty
  // The question only opens in a truck that isn't seen to move: driving had ended by then. The minute in which it opened is driving if
  // half of it had passed.
  const until = did === DRIVING ? Math.min(askedAt + MINUTE / 2, Date.now()) : Date.now()
  const outcome = await tellUntold(since, did, until, { isOpen })
  // The driver hasn't chosen another duty while he was asked.
  if (isRestAssumed()) await setCurrentDuty(did === DRIVING ? ON_DUTY : did, { at: until })
  // On a full phone the answer waits in memory. If the app ends before it is stored, the driver is asked again.
  if (outcome !== 'failed') await storeSettings({ DAY_BEGUN_UNTOLD: 0 })
}

/** Nobody listened since `from`. Once the truck has been heard, the driver is asked what only he can tell. */
export async function askAfterPause(from: number, hasDriven: boolean): Promise<void> {
  await isTodayReady()
  const drivesNow = isTruckMoving() && !routeData.coDriverNotDriving
  const isRemembered = engineHeard() === 'talks' && remembersDrives()
  await inTurn(async () => {
    const next = roundNextXMin(from, 1)
    const duties = (await readDay(dayDelta(from, 0), { lastDay: todayMidnight() })).filter(tellsTime)
    const row = duties.find(({ status, endtime }) => status !== DRIVING && endtime > next + MINUTE)
    if (!row) return
    // If the app ended in the minute in which he tapped, that minute is his word.
    const since = Math.max(next, row.starttime, saidAt(row) + MINUTE)
    if (!isUnheard(row, since) || row.endtime - since < SHORTEST_PAUSE) return
    const drove = hasDriven || (drivesNow && row.status === ON_DUTY)
    const shown = { drove, isRemembered, isRestAssumed: isAssumed(row), ms: Date.now() - since }
    const main = answerExpected(shown, duty)
    if (main === undefined) return
    await storeSettings({ DAY_BEGUN_UNTOLD: since })
    await ask({ since, main, isOpen: isUnheard })
  })
}

/** Call it when another driver signs in. */
export const withdrawQuestion = () => question.asked?.withdraw()
