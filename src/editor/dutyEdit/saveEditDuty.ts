import { isCanadian, maxAllowedPCOdometerForDay } from '../../config/facts/ruleChoices.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { layDutyOver } from '../../elog/layDutyOver.ts'
import { countsAsIn, setAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, isDutyRow, isMoveRow } from '../../elog/rows/dayRows.ts'
import { become, setCurrentDuty } from '../../recording/dutyChange.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import {
  AS_WAITING,
  IN_PERSONAL_CONVEYANCE,
  IN_YARD_MOVE,
  MOVE_STATUS,
  NO_MOVE,
} from '../../records/log/duty.ts'
import { eLogData, type LogItem } from '../../records/log/eLogData.ts'
import { BY_DRIVER, DRIVING } from '../../records/log/elogRow.ts'
import { personalConveyance } from '../../records/log/personalConveyance.ts'
import { official } from '../duty/official.ts'
import type { Carets } from './carets.ts'
import { type Circumstances, checkEdit, type Refusal } from './checkEdit.ts'
import { type EditChoice, editText, isSameChoice } from './editText.ts'

const { after, cancel } = ownTimers()

export type Entry = { day: number; carets: Carets; city: string; state: string; changeNotes: string }

/** `dismissed`: the driver has answered a question with No. */
export type EditOutcome = DayChange | Refusal | 'dismissed'

const clean = (typed: string) => typed.replace(/['|]/g, '').trim()
const placeOf = ({ city, state }: Entry) => ({ city: clean(city), state: clean(state) })

/** Stores the tapped duty and its audit event in the log. `located` resolves when the place has been looked up. */
export async function saveEditDuty(
  entry: Entry,
  choice: EditChoice,
): Promise<{ outcome: EditOutcome; located?: Promise<void> }> {
  const { status, moveType = NO_MOVE, countsAs } = choice
  const waits = countsAs === AS_WAITING
  const place = placeOf(entry)
  const time = checkEdit({ ...entry.carets, status, moveType, ...place }, circumstances(entry.day))
  if (typeof time === 'string') return { outcome: time }

  const losesShortHaul = waits && eLogData.items.some(({ short100Exempt }) => short100Exempt)
  if (losesShortHaul && !(await wantsWaitTime())) return { outcome: 'dismissed' }

  const isUntilNow = reachesNow({ day: entry.day, carets: time })
  const stored = layDutyOver(
    {
      status,
      starttime: time.start,
      endtime: time.end,
      ...place,
      moveType,
      countsAs,
      reason: clean(entry.changeNotes),
      manualEdit: true,
    },
    {
      once: true,
      prepare: waits ? (rows) => rows.map(withoutShortHaul) : undefined,
      alongside: [...(losesShortHaul ? [endOfShortHaul(entry.day)] : []), auditOf(entry, choice, time)],
    },
  )
  const saved = await whileUpdating(stored)
  if (saved.outcome !== 'changed') return saved
  if (isUntilNow) goOnWith(choice, Math.min(time.end, Date.now()))
  return saved
}

/** Whether the entry goes up to the log's end. Then it is what the driver does now, however long he has looked at the page. */
export function reachesNow({ day, carets: { start, end } }: Pick<Entry, 'day' | 'carets'>): boolean {
  // Today's log doesn't grow between the opening of the page and the first correction, so its end may lie some minutes back.
  const { startTime = 0, endTime = Infinity } = eLogData.items.at(-1) ?? {}
  const isToday = day === todayMidnight() && start <= Date.now()
  return isToday && end > startTime && end >= Math.min(endTime, roundLastMin(Date.now()))
}

function goOnWith({ status, moveType, countsAs }: EditChoice, at: number): void {
  void setCurrentDuty(status, { eventStatus: BY_DRIVER, countsAs, at })
  if (moveType) void become({ move: moveType })
}

/** On an AOBRD day the driver may correct the place of the row between the carets. */
export async function saveEditLocation(entry: Entry): Promise<EditOutcome> {
  const { day, carets } = entry
  const place = placeOf(entry)
  const isChosen = ({ startTime, endTime }: { startTime: number; endTime: number }) =>
    startTime === carets.start && endTime === carets.end
  const item = eLogData.items.find(isChosen)
  const isTold = item?.city === place.city && item.state === place.state
  if (!item || isTold || Object.values(place).includes('') || !isDateAOBRD(day)) return 'unchanged'

  return changeDay(
    day,
    (rows) => {
      const isRow = (row: DayRow) =>
        (isDutyRow(row) || isMoveRow(row)) && isChosen({ startTime: row.starttime, endTime: row.endtime })
      // Recorded driving stays marked as recorded.
      const origin = ({ status, eventstatus }: DayRow) => (status === DRIVING ? eventstatus : BY_DRIVER)
      const updates = rows.filter(isRow).map((row) => ({ ...row, ...place, eventstatus: origin(row) }))
      return { ...NO_CHANGE, updates }
    },
    { once: true, alongside: [auditOf(entry, choiceOf(item), carets)] },
  )
}

/** In ms. Shorter waits don't cover the page with "Updating Log . . .". */
const SHORT_WAIT = 300

async function whileUpdating<Outcome>(stored: Promise<Outcome>): Promise<Outcome> {
  after('overlay', SHORT_WAIT, () => modalShowTry('Updating Log . . .'))
  try {
    return await stored
  } finally {
    cancel('overlay')
    modalHideTry()
  }
}

const choiceOf = ({ status, moveType, authority }: LogItem): EditChoice => ({
  status,
  moveType: ([IN_YARD_MOVE, IN_PERSONAL_CONVEYANCE] as const).find((type) => MOVE_STATUS[type] === moveType),
  countsAs: countsAsIn(authority),
})

/** Whether the chosen stretch has this duty in the log. Its button is marked, so that the driver sees what his tap has done. */
export function isLaid({ start, end }: Carets, choice: EditChoice): boolean {
  const marked = eLogData.items.filter(({ startTime, endTime }) => startTime < end && start < endTime)
  return marked.length > 0 && marked.every((row) => isSameChoice(choiceOf(row), choice))
}

const circumstances = (day: number): Circumstances => ({
  now: Date.now(),
  items: eLogData.items,
  isAOBRD: isDateAOBRD(day),
  allowsPersonalDriving: isConfigTrue('ALLOW_PC_TO_DRIVE'),
  personalKm: {
    driven: personalConveyance.totalPCOdometerForDay,
    allowed: build.canadaSpecific || isCanadian() ? maxAllowedPCOdometerForDay() : Infinity,
  },
  lacksDevice: build.canadaSpecific === 1 && day === todayMidnight() && engineHeard() !== 'talks',
})

function auditOf(entry: Entry, choice: EditChoice, time: Carets) {
  const { day } = entry
  const { base64Image } = official
  const place = isDateAOBRD(day) ? placeOf(entry) : undefined
  const text = editText({ choice, time, items: eLogData.items, isByOfficial: base64Image !== '', place })
  // An official's edit is noted under today, the driver's under the day that he edits.
  return base64Image ? eldEdit(text, { extramsg: base64Image }) : eldEdit(text, { logDate: day })
}

const wantsWaitTime = async () =>
  (await confirmMessage(
    'If you add Wait Time to your log then you can no longer use the Short-Haul Exemption for this day. Do you want to add Wait Time?',
    'ADD WAIT TIME',
    ['Add Wait Time', 'Cancel'],
  )) === 1

const SHORT_HAUL = /\|1[05]0 Air Mile Short-Haul Exemption 395\.1\(e\)\(1\)[^|]*\|/g

function withoutShortHaul(row: DayRow): DayRow {
  if (!isDutyRow(row)) return row
  const authority = setAuthority(row.authority, { mile100ManualExemption: '' })
  return { ...row, reason: row.reason.replace(SHORT_HAUL, '').trim(), authority }
}

const endOfShortHaul = (day: number) =>
  eldEdit(
    `Driver Added Wait Time and removed Short-Haul Exemption for ${formatDate(day, 'MM/DD/YYYY HH:mm')}`,
    { type: AUDIT_NOTE },
  )
