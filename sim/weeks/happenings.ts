import { resetToPages } from '../../src/core/screen/pages/pageStack.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import type { DutyChoice } from '../../src/recording/present.ts'
import { BY_DRIVER, DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { Random } from '../random.ts'
import { DEEDS } from './papers/deeds.ts'
import type { Entry } from './papers/entries.ts'
import { restart } from './phoneInCab.ts'
import { DUTY_NAMES, minuteAfter, note, timeText, type Week } from './week.ts'

export const DUTIES = [OFF_DUTY, SLEEPER, DRIVING, ON_DUTY] as const
const TROUBLES = ['down', 'loses replies', 'slow', 'breaks', 'wi-fi login', 'refuses'] as const

type Happening = (week: Week) => void | Promise<void>

const HAPPENINGS: [Happening, number][] = [
  [chooseOnce, 18],
  [changeOfMind, 5],
  [paperwork, 15],
  [doom, 2],
  [emptyBattery, 1],
  [serverTrouble, 2],
  [networkChange, 2],
  [wrongClock, 2],
  [unloadsWithoutApp, 3],
]
const LOTS = HAPPENINGS.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

export async function goOn(week: Week): Promise<void> {
  const { random, time } = week
  if (week.app.life.isDead()) await restart(week)
  await random.oneOf(LOTS)(week)
  await time.passes(random.below(8 * MINUTE))
  if (isAtEase(week) && random.chance(60)) await sleep(week)
}

/** A phone doesn't sleep in a moving truck, or with a choice in its hands. */
const isAtEase = ({ duty, unconfirmed }: Week) => duty !== DRIVING && !unconfirmed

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

function chooseOnce(week: Week): void {
  choose(week, week.random.oneOf(DUTIES))
}

async function changeOfMind(week: Week): Promise<void> {
  chooseOnce(week)
  await week.time.passes(week.random.below(20 * SECOND))
  chooseOnce(week)
}

export function doom(week: Week): void {
  const transactions = 1 + week.random.below(80)
  note(week, `will be killed after ${transactions} transactions`)
  week.app.life.endsAfter(transactions, week.random.oneOf(['stored', 'lost']))
}

/** Nobody fills in a form while he drives. */
async function paperwork(week: Week): Promise<void> {
  const { app, entries, random, time } = week
  if (!isAtEase(week)) return
  const clerk = {
    ...{ entries, random, passes: time.passes, isAppDead: app.life.isDead, hands: app.hands },
    notes({ kind, number, outcome, place = 0 }: Entry) {
      note(week, `${kind} ${number} is ${outcome}`)
      // To correct a past day's load, the driver takes his signature back.
      if (kind === 'load') week.signed.delete(place)
    },
  }
  for (let left = 1 + random.below(4); left > 0 && !app.life.isDead(); left--) {
    if (random.chance(20)) app.life.refusesWrites(1 + random.below(8))
    await random.oneOf(DEEDS)(clerk)
    app.life.refusesWrites(0)
  }
}

async function emptyBattery(week: Week): Promise<void> {
  note(week, 'battery is empty')
  week.app.life.ends()
  week.time.sleeps(week.random.below(20 * HOUR))
  await restart(week)
}

/** The phone kills the app while its driver unloads at a dock. He needs the app only an hour or more later. */
async function unloadsWithoutApp(week: Week): Promise<void> {
  const { diary, random, time } = week
  if (!isAtEase(week)) return
  choose(week, ON_DUTY, {})
  await time.passes((2 + random.below(20)) * MINUTE)
  // A full phone, or a day that he has certified, may have refused it.
  if (week.app.life.isDead() || week.unconfirmed || week.app.duty.currentDuty !== ON_DUTY) return
  note(week, 'the app is killed at a dock')
  const from = minuteAfter(week.app.life.ends())
  time.sleeps((61 + random.below(120)) * MINUTE)
  await restart(week, ON_DUTY)
  // He is asked once the app has been open for a minute: only then is it known whether his truck moves.
  await week.time.passes(MINUTE)
  if (week.app.duty.currentDuty !== ON_DUTY)
    throw new Error(`Who unloads is in ${week.app.duty.currentDuty} after ${timeText(from)}`)
  diary.correct(from, roundLastMin(Date.now()), ON_DUTY)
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

/** The clock is wrong for some minutes, by hours or by days. A leap of a few minutes would only make the log wait. */
async function wrongClock(week: Week): Promise<void> {
  if (isAtEase(week) && !week.app.life.isDoomed()) await clockLeaps([week], week.random)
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

/** The phone sleeps. Often it wakes just before midnight, where most can go wrong. */
async function sleep(week: Week): Promise<void> {
  const { random, time } = week
  const untilMidnight = dayDelta(Date.now(), 1) - Date.now()
  const ms = random.chance(20) ? untilMidnight - random.below(3 * MINUTE) : random.below(4 * HOUR)
  const from = Date.now()
  time.sleeps(Math.max(ms, 0))
  note(week, 'wakes')
  week.didAsleep = week.duty
  if (ms >= DAY_UNIX) restsSince(week, from)
  // In half of the cases the driver wakes his phone, and sees the home page. Otherwise it wakes by itself.
  if (ms % 2 === 0) {
    await resetToPages('home')
    week.app.phone.lifeCycle.resume()
  }
  await time.passes(random.below(2 * MINUTE))
}

/** Nobody works for 24 hours without a word: a driver who says none has rested since. On a day of 25 hours there is room for that. */
function restsSince(week: Week, from: number): void {
  if (week.duty !== ON_DUTY) return
  week.diary.write(minuteAfter(from), [OFF_DUTY])
  week.duty = OFF_DUTY
}
