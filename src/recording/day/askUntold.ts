// Asks a driver who was at work what he did while the app didn't run.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundNextXMin, todayMidnight } from '../../core/time/clock.ts'
import { timeOfDay } from '../../core/time/dateTexts.ts'
import { readDay } from '../../elog/changeDay.ts'
import { saidAt } from '../../elog/rows/claim.ts'
import { tellsTime } from '../../elog/rows/dayRows.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { turns } from '../../platform/turns.ts'
import { engineHeard, remembersDrives } from '../../records/engine/engineHeard.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { routeData } from '../../records/route/routeData.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { DRIVES_ON } from '../minute/runningDuty.ts'
import { isUnheard, isUnsaid, tellUntold } from './tellUntold.ts'
import { isTodayReady } from './todayReady.ts'

const question = record<{ asked?: RaisedPrompt }>(() => ({}))

/** One question after the other: the app may have ended twice in a short time. */
const inTurn = turns()

export const askUntold = (isOpen = isUnsaid) => inTurn(() => ask(isOpen))

/** If another prompt takes the question's place, or the app restarts, the driver is asked again. */
async function ask(isOpen: typeof isUnsaid): Promise<void> {
  const since = configNumber('DAY_BEGUN_UNTOLD')
  const today = todayMidnight()
  // After a night the driver isn't asked any more. The log's repair fills the time.
  if (since < today && Date.now() - since > SHORTEST_NIGHT)
    return void (await storeSettings({ DAY_BEGUN_UNTOLD: 0 }))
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
    // The driver's last choice is the main button. A quick tap must not make a rest of his work.
    main: duty.chosenDuty,
  })
  const askedAt = Date.now()
  const { button } = await question.asked.answer
  if (driver !== getPeopleID()) return
  if (button === 0) return ask(isOpen)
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

/**
 * The app hasn't run since `endedAt`, and no device remembers what the truck did. The driver is asked how he went on, if he drove when the
 * app ended, or drives now: `hasDriven` tells the first. Nobody asks where the odometer has proved the drive.
 */
export async function askAfterPause(endedAt: number, hasDriven: boolean): Promise<void> {
  await isTodayReady()
  const drivesNow = isTruckMoving() && !routeData.coDriverNotDriving
  if (!(hasDriven || drivesNow) || (engineHeard() === 'talks' && remembersDrives())) return
  const next = roundNextXMin(endedAt, 1)
  const duties = (await readDay(dayDelta(endedAt, 0), { lastDay: todayMidnight() })).filter(tellsTime)
  const row = duties.find(({ status, endtime }) => status !== DRIVING && endtime > next + MINUTE)
  if (!row || (!hasDriven && row.status !== ON_DUTY)) return
  // If the app ended in the minute in which he tapped, that minute is his word.
  const since = Math.max(next, row.starttime, saidAt(row) + MINUTE)
  if (!isUnheard(row, since) || row.endtime - since < DRIVES_ON) return
  await storeSettings({ DAY_BEGUN_UNTOLD: since })
  await askUntold(isUnheard)
}

/** Call it when another driver signs in. */
export const withdrawQuestion = () => question.asked?.withdraw()
