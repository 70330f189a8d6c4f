import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import type { DutyChoice } from '../../src/recording/present.ts'
import { BY_DRIVER, DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { Random } from '../random.ts'
import { DUTY_NAMES, minuteAfter, note, type Week } from './week.ts'

export const DUTIES = [OFF_DUTY, SLEEPER, DRIVING, ON_DUTY] as const
const TROUBLES = ['down', 'loses replies', 'slow', 'breaks', 'wi-fi login', 'refuses'] as const

export function choose(
  week: Week,
  duty: Duty,
  choice: DutyChoice = week.random.chance(30) ? { eventStatus: BY_DRIVER } : {},
): void {
  const { app, diary } = week
  const minute = roundLastMin(Date.now())
  note(week, `chooses ${DUTY_NAMES[duty]}`)
  const unconfirmed = week.unconfirmed ?? { from: minute, duties: [week.duty] }
  unconfirmed.duties.push(duty)
  Object.assign(week, { duty, unconfirmed, choseAt: minute })
  // Where driving began in this minute, its row keeps the minute.
  diary.write(minute, beginsDriving(week, minute) ? [duty, DRIVING] : [duty])
  diary.write(minute + MINUTE, [duty])

  const count = unconfirmed.duties.length
  void app.setCurrentDuty(duty, choice).then((outcome) => {
    note(week, `hears of ${DUTY_NAMES[duty]}: ${outcome}`)
    const isLast = week.unconfirmed === unconfirmed && unconfirmed.duties.length === count
    if (isLast && !app.life.isDead())
      Object.assign(week, { unconfirmed: undefined, toldUntil: minute + MINUTE })
  })
}

function beginsDriving({ diary }: Week, minute: number): boolean {
  const beginsRow = diary.hasEntryAt(minute) || minute === dayDelta(minute, 0)
  return beginsRow && (diary.dutiesAt(minute)?.includes(DRIVING) ?? false)
}

export function doom(week: Week): void {
  const transactions = 1 + week.random.below(80)
  note(week, `will be killed after ${transactions} transactions`)
  week.app.life.endsAfter(transactions, week.random.oneOf(['stored', 'lost']))
}

export function serverTrouble(week: Week): void {
  const { random, carrier } = week
  const kind = random.oneOf(TROUBLES)
  note(week, `server: ${kind}`)
  carrier.suffer({ kind, times: 1 + random.below(30), ms: random.below(90 * SECOND) })
}

export function networkChange(week: Week): void {
  const kind = week.random.oneOf(['none', '4g'] as const)
  note(week, `network: ${kind}`)
  week.app.phone.network.switchTo(kind)
}

/** Makes the clock wrong that these weeks share. */
export async function clockLeaps(weeks: Week[], random: Random): Promise<void> {
  const aheadBy = random.oneOf([1, -1]) * (20 * MINUTE + random.below(random.oneOf([3, 3, 96]) * HOUR))
  await clockIsWrong(weeks, aheadBy, (1 + random.below(6)) * MINUTE)
}

export async function clockIsWrong(weeks: Week[], aheadBy: number, ms: number): Promise<void> {
  const [{ time }] = weeks
  const midnight = dayDelta(Date.now(), 1)
  const isSet = (ms: number) => {
    for (const { clock } of weeks) clock.aheadBy = ms
  }
  note(weeks[0], `clock is ahead by ${Math.round(aheadBy / MINUTE)} minutes`)
  isSet(aheadBy)
  time.sleeps(aheadBy)
  await time.passes(ms)
  time.sleeps(-aheadBy)
  isSet(0)
  note(weeks[0], 'clock is right')
  if (Date.now() >= midnight) {
    for (const { diary, duty } of weeks) {
      // If the clock leapt over a day, the log has that as off duty, and keeps it for the minutes until now.
      diary.write(midnight, [duty, OFF_DUTY])
      diary.write(minuteAfter(Date.now()), [duty])
    }
  }
  await time.passes(MINUTE)
}
