import { reactive, watch } from 'vue'
import { maxAllowedPCOdometerForDay } from '../../config/facts/ruleChoices.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { callVibrate } from '../../core/handset.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { calendarOf, dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { timeOfDay } from '../../core/time/dateTexts.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { readDay } from '../../elog/changeDay.ts'
import { currentLogDate, setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { openForm } from '../../engine/motion/formPage.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { getViolations } from '../../hos/violations.ts'
import { text } from '../../i18n/text.ts'
import { findTown } from '../../location/track/lastTown.ts'
import { phone } from '../../platform/phone.ts'
import { startUpdateElog, stopUpdateElog, updateElog } from '../../recording/minute/minuteUpdate.ts'
import { noteLostPosition } from '../../recording/popup/locationError.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'
import { minuteEnd } from '../../recording/todaysLog.ts'
import { findUnidentifiedDriving } from '../../recording/unidentified/unidentifiedDriving.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { type Caret, type Carets, caretsOf, dragged, picked, stepped } from './carets.ts'
import type { EditChoice } from './editText.ts'
import {
  type EditOutcome,
  type Entry,
  isLaid,
  reachesNow,
  saveEditDuty,
  saveEditLocation,
} from './saveEditDuty.ts'

/** Instants. Without them the whole day is chosen. */
export type DutyEditOptions = { startTime?: number; endTime?: number; city?: string; state?: string }

const specialMove = (msg: string) => () =>
  modalShowMessage({ title: 'Special Move', msg: text(msg), buttons: [text('Continue')] })

const TELLERS: Record<EditOutcome, () => unknown> = {
  changed: () => showToast('Your log is changed.'),
  unchanged: () => undefined,
  dismissed: () => undefined,
  'too far in person': () =>
    specialMove(
      text(
        'You have already used the allowed {0} km for Authorized Personal Use of CMV for today.',
        maxAllowedPCOdometerForDay(),
      ),
    )(),
  'yard without device': specialMove('You cannot select Yard Moves unless you are connected to the engine.'),
  'personal without device': specialMove(
    'You cannot select Authorized Personal Use of CMV unless you are connected to the engine.',
  ),
  'driving stands': () => tellUnstored('driving stands', 'edit'),
  'no location': () => showMessage('You must specify a location.', 'INVALID LOCATION', 'Ok'),
  'lies ahead': () =>
    showMessage(
      text('Cannot use a time in the future. Select a time prior to {0}', timeOfDay(Date.now())),
      'INVALID DUTY',
      'Ok',
    ),
  locked: () => tellUnstored('locked', 'edit'),
  failed: () => tellUnstored('failed', 'edit'),
}

/** The page on which the driver corrects the shown day: he chooses a stretch and taps a duty. It stays open for further corrections. */
export function openDutyEdit({ city = '', state = '', ...span }: DutyEditOptions) {
  const day = currentLogDate()
  const { startTime = day, endTime = dayDelta(day, 1) } = span
  const page = reactive<Entry>({
    day,
    carets: caretsOf({ startTime, endTime }, day),
    city: city.trim(),
    state: state.trim(),
    changeNotes: '',
  })
  let located: Promise<unknown> = Promise.resolve()
  let saving: ReturnType<typeof saveEditDuty> | Promise<void> = Promise.resolve()
  // A typed note isn't stored before the driver taps a duty, so he is asked when he leaves.
  const { leave, stored } = openForm({
    name: 'editduty',
    form: page,
    entries: ['changeNotes'],
    about: () => day,
    missing: () => ({}),
    save: async () => true,
  })

  stopUpdateElog()
  // At midnight the app shows the new day. This page goes back to the day that the driver is correcting.
  watch(currentLogDate, (shown) => shown !== day && setCurrentLogDate(day))
  // After a first correction, the log grows under the open page. An end that stood where the log ended stays there.
  const endOfLog = () => (eLogData.loadedDay === day ? eLogData.items.at(-1)?.endTime : undefined)
  watch(endOfLog, (end, before) => {
    if (end && page.carets.end === before) page.carets.end = end
  })
  // The present place is only a proposal: a place that the driver entered himself stays.
  if (!isDateAOBRD(day) || !page.city) void showPlace()

  async function showPlace(): Promise<boolean> {
    const shown = { city: page.city, state: page.state }
    const place = await findTown()
    if (!place) noteLostPosition()
    const isTypedOver = page.city !== shown.city || page.state !== shown.state
    if (!place?.city || isTypedOver) return false
    Object.assign(page, { city: place.city, state: place.state })
    return true
  }

  function move(carets: Carets): void {
    const { start, end } = page.carets
    if (carets.start === start && carets.end === end) return
    page.carets = carets
  }

  // A tap on a duty also leaves the fields of the place, and so stores them. This must not disable the duty's button.
  const saveLocation = async () => TELLERS[await saveEditLocation(page)]()

  return {
    page,
    drag(caret: Caret, time: number): void {
      const before = page.carets[caret]
      move(dragged(page.carets, caret, time, day))
      if (page.carets[caret] !== before) callVibrate(15)
    },
    step: (caret: Caret, way: 'earlier' | 'later') => move(stepped(page.carets, caret, way, day)),
    async selectCaretTime(caret: Caret): Promise<void> {
      const { hour, minute } = calendarOf(page.carets[caret])
      const title = text(caret === 'start' ? 'Start Time' : 'End Time')
      const answer = await phone.dialogs.pickTime(title, { hour, minute }).answer
      if (answer !== 'cancelled') move(picked(page.carets, caret, answer, day))
    },
    save: oneAtATime({ isBusy: false })(async (choice: EditChoice) => {
      // The driver may have looked at the page for minutes, and correct a wrong tap with the next one: each goes up to its own minute.
      if (reachesNow(page)) page.carets.end = Math.max(page.carets.end, minuteEnd())
      saving = saveEditDuty(page, choice)
      const saved = await saving
      located = Promise.all([located, saved.located])
      if (saved.outcome === 'changed') stored()
      void TELLERS[saved.outcome]()
    }),
    isLaid: (choice: EditChoice) => isLaid(page.carets, choice),
    isUntilNow: () => reachesNow(page),
    saveLocation,
    /** Waits for a duty that is being stored: with it the note is stored, and there is nothing to ask. */
    leave: () => saving.finally(leave),
    async getCityAndState(): Promise<void> {
      if (await showPlace()) await saveLocation()
    },
    async close(): Promise<void> {
      await tidyUp(day)
      await located
    },
  }
}

/** Runs whenever the page closes. */
async function tidyUp(day: number): Promise<void> {
  deviceLog('Leaving Elog Edit')
  try {
    // Today's log didn't grow while the page was open. It must be complete before the hours left can be computed.
    await updateElog()
    await fillEldGaps(day, { force: true })
  } finally {
    void startUpdateElog()
  }
  const DrivingDutyCount = (await readDay(day)).filter(({ status }) => status === DRIVING).length
  storeELDSummary(day, { DrivingDutyCount })
  await updateOdometerFromHistory(day)
  // A changed past day also changes the hours left today.
  if (day !== todayMidnight()) await getViolations(todayMidnight(), { force: true })
  await getViolations(day, { force: true })
  await findUnidentifiedDriving()
}
