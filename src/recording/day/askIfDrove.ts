// A device over USB or Bluetooth serial remembers nothing. Who has driven before he opened the app, and rests by his log, is asked about that drive when
// the engine is heard again, be it the next morning: only the odometer tells it.
import type { Reading } from '../../config/lookups/odometerReadings.ts'
import { record } from '../../core/record.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { beginText } from '../../core/time/dateTexts.ts'
import { readDay } from '../../elog/changeDay.ts'
import { byStart, type DayRow, isDutyOrMove, isMoveRow } from '../../elog/rows/dayRows.ts'
import { recordUnheardMotion } from '../../engine/engineRows.ts'
import { movesBesideLog } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import { DRIVING, SLEEPER } from '../../records/log/elogRow.ts'
import { unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { isTeamToday } from '../../records/route/routeData.ts'

/** `heard`: what the engine told when it was heard again, until that is looked at. `answeredAt`: the odometer of which he was asked last. */
const question = record<{ heard?: Reading; asked?: RaisedPrompt; answeredAt?: number }>(() => ({}))

export const noteHeard = (heard: Reading) => void Object.assign(question, { heard })

/** In days. */
const LOOKS_BACK = 8

const YES = 1

/** In miles. */
const IN_AN_HOUR = 50

export async function askIfDrove(): Promise<void> {
  const { heard } = question
  question.heard = undefined
  if (!heard || heard.miles === question.answeredAt || isTeamToday()) return
  const rows = await readDay(dayDelta(todayMidnight(), -LOOKS_BACK), { lastDay: todayMidnight() })
  const unlogged = unloggedWay(rows, heard, lastPosition)
  if (!unlogged) return
  const { rest, way } = unlogged
  // His phone fell asleep on the way: that drive is listed as unidentified.
  if (unassignedDriving.drives.some(({ startTime }) => startTime >= rest.starttime)) return
  // He has opened the app on the way. The app lists such a drive by itself, and this is its beginning.
  const setOffAt = Math.max(rest.starttime, heard.at - (way / IN_AN_HOUR) * HOUR)
  if (movesBesideLog() && way < IN_AN_HOUR && (await recordUnheardMotion(setOffAt, heard.at))) return
  question.asked = raisePrompt({
    title: 'DID YOU DRIVE?',
    msg: text(
      'Your truck has moved since {0}, but your log has a rest. If you drove, correct your log.',
      beginText(rest.starttime, Date.now()),
    ),
    buttons: ['Yes', 'No'],
  })
  const { button } = await question.asked.answer
  if (button > 0) question.answeredAt = heard.miles
  if (button === YES) await pushPage('elogedit')
}

/** The truck may have set off two minutes before its engine is heard, and has gone two miles. */
const JUST_SET_OFF = { ms: 2 * MINUTE, miles: 2 }

/**
 * How far his truck has gone beside his log, and the rest in which it has. It stands elsewhere than he had parked it: others who have driven it meanwhile
 * mostly bring it back.
 */
export function unloggedWay(
  rows: DayRow[],
  { truck, miles, at }: Reading,
  here: { lat: number; lon: number },
) {
  const before = rows
    .toSorted(byStart)
    .filter((row) => isDutyOrMove(row) && row.starttime < at - JUST_SET_OFF.ms)
  const drive = before.findLastIndex((row) => row.status === DRIVING || isMoveRow(row))
  const since = before.slice(drive + 1)
  const parked = since.find(({ odometer, assetid }) => odometer && assetid === truck)
  const rest = since.find(({ status }) => status <= SLEEPER)
  if (!parked || !rest) return undefined
  const way = miles - Number(parked.odometer)
  const apart = milesApart({ lat: Number(parked.lat), lon: Number(parked.lon) }, here)
  return way > JUST_SET_OFF.miles && 2 * apart > way ? { rest, way } : undefined
}

export const withdrawRestQuestion = () => question.asked?.withdraw()
