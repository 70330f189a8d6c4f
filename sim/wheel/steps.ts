// What a driver's day is told with: "on duty; drives 9 minutes; halts; 20 seconds; off duty; the phone sleeps for 9 hours".
import { effectScope } from 'vue'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../src/core/time/clock.ts'
import { isDutyOrMove } from '../../src/elog/rows/dayRows.ts'
import { textOf } from '../../src/elog/testing/testLog.ts'
import { IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../../src/records/log/duty.ts'
import type { LogItem } from '../../src/records/log/eLogData.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { ROAD_NAMES } from '../truck/roads.ts'
import { serverDay } from '../weeks/audit.ts'
import { timeText } from '../weeks/week.ts'
import {
  type Cabin,
  fault,
  findsAppDead,
  note,
  openCabin,
  says,
  sleeps,
  takesNewPhone,
  type Wish,
} from './cabin.ts'
import { faultsOf } from './truth.ts'

/**
 * `told` holds the capture groups of the step's form, in order. An optional group that took no
 * part in the match arrives as undefined, whatever the type says, and some steps tell their
 * variants apart by that.
 */
type Step = (cabin: Cabin, ...told: string[]) => unknown

const DUTIES = { 'off duty': OFF_DUTY, sleeper: SLEEPER, driving: DRIVING, 'on duty': ON_DUTY } as const
const UNITS: Record<string, number> = { second: SECOND, minute: MINUTE, hour: HOUR }
/**
 * Adds two groups, count and unit, wherever it stands in a form. "the phone sleeps for 9 hours"
 * hands its step 'the phone sleeps', '9' and 'hour'.
 */
const SPAN = '(\\d+) (second|minute|hour)s?'
const spanOf = ([count, unit]: string[]) => Number(count) * UNITS[unit]
const UNHEARD: Record<string, typeof sleeps> = { 'the phone sleeps': sleeps, 'the app is dead': findsAppDead }

/**
 * Each key is the source of a regular expression that must match the whole text of a step.
 * `takesStep` tries them in this order and the first match wins, so a new form mustn't also cover
 * the text of a later one.
 */
const STEPS: Record<string, Step> = {
  'all tell the same': compare,
  '(off duty|sleeper|driving|on duty)': (cabin, name) =>
    says(cabin, DUTIES[name as keyof typeof DUTIES], name !== 'driving'),
  [SPAN]: ({ time }, ...span) => time.passes(spanOf(span)),

  // Passes the time minute by minute, so that the home page is looked at after each one. The truck
  // still drives when the step ends, until another step brakes it.
  async 'drives (\\d+) minutes?'(cabin, minutes) {
    cabin.truck.drive()
    for (let left = Number(minutes); left > 0; left--) {
      await cabin.time.passes(MINUTE)
      await watchesHomePage(cabin)
    }
  },
  async [`rolls at (\\d+) km/h for ${SPAN}`]({ truck, time }, kmh, ...span) {
    truck.driveAt(Number(kmh))
    await time.passes(spanOf(span))
  },
  brakes: ({ truck }) => truck.brake(),
  // Unlike 'brakes', this waits until the truck stands, so the next step begins at a standstill.
  async halts({ truck, time }) {
    truck.brake()
    while (truck.state.speedKmh > 0) await time.passes(SECOND)
  },
  async 'waits at a light'({ truck, time }) {
    truck.brake()
    await time.passes(40 * SECOND)
    truck.drive()
    await time.passes(MINUTE)
  },
  'stops the engine': ({ truck }) => truck.stopEngine(),
  async 'begins a route'({ truck, carrier }) {
    truck.take(ROAD_NAMES[0])
    carrier.sends(ROAD_NAMES[0])
  },
  'drives to the next stop': ({ truck }) => truck.driveToNextStop(),
  /** Within half an hour. */
  async arrives({ time, truck }) {
    // The truck may have set off just now. Without these seconds its speed could still be 0, and
    // the loop below would end before the drive has begun.
    await time.passes(20 * SECOND)
    // 360 turns of 5 seconds are the half hour. If the truck still moves then, it is braked where
    // it is.
    for (let left = 360; left > 0 && truck.state.speedKmh > 0; left--) await time.passes(5 * SECOND)
    truck.brake()
  },

  [`(the phone sleeps|the app is dead) for ${SPAN}`]: (cabin, what, ...span) =>
    UNHEARD[what](cabin, spanOf(span)),
  // The groups are what, count, unit, does, count, unit. "the app is dead for 50 minutes, and he
  // arrives after 10 minutes" gives a span of 50 minutes with a brake 10 minutes into it.
  [`(the phone sleeps|the app is dead) for ${SPAN}, and he (arrives|sets off) after ${SPAN}`]: (
    cabin,
    what,
    ...[count, unit, does, ...after]
  ) =>
    UNHEARD[what](cabin, spanOf([count, unit]), [
      {
        after: spanOf(after),
        truckDoes: does === 'arrives' ? 'brake' : 'drive',
      },
    ]),
  '(the phone sleeps|the app is dead) while he stands (\\d+), drives (\\d+) and stands (\\d+) minutes': (
    cabin,
    what,
    ...told
  ) => {
    // The truck's moves are placed by their distance from the beginning, so the parts add up.
    // Standing 5, driving 20 and standing 10 minutes make a span of 35, with a start at 5 and a
    // brake at 25.
    const [before, drives, after] = told.map((minutes) => Number(minutes) * MINUTE)
    return UNHEARD[what](cabin, before + drives + after, [
      { after: before, truckDoes: 'drive' },
      { after: before + drives, truckDoes: 'brake' },
    ])
  },
  // The minute update stays stopped until 'leaves that page' starts it, so the two steps belong
  // together.
  async 'opens the page for a correction'() {
    const { stopUpdateElog } = await import('../../src/recording/minute/minuteUpdate.ts')
    stopUpdateElog()
  },
  async 'leaves that page'() {
    const { startUpdateElog } = await import('../../src/recording/minute/minuteUpdate.ts')
    void startUpdateElog()
  },
  async 'lays off duty over the rest of the day'(cabin) {
    cabin.truth.says(OFF_DUTY)
    // A function, because `correctsLog` lets a second pass before it asks for the stretch. The
    // times are those of that moment.
    const toMidnight = () => ({ startTime: roundLastMin(Date.now()), endTime: dayDelta(Date.now(), 1) })
    await correctsLog(cabin, OFF_DUTY, toMidnight)
  },
  'answers Off Duty by mistake': ({ app }) => app.modalButton(1),
  async 'makes on duty of his last rest'(cabin) {
    await correctsLog(cabin, ON_DUTY, (duties) => duties.findLast(({ status }) => status === OFF_DUTY)!)
  },
  /** As he finds it: from its row's own start to its end, or the last minutes of it. He looks at the page for a while before he taps. */
  async 'makes (off duty|sleeper|on duty) of (his running duty|the last (\\d+) minutes), after (\\d+) seconds'(
    cabin,
    name,
    _,
    minutes,
    seconds,
  ) {
    const status = DUTIES[name as keyof typeof DUTIES]
    // `minutes` is undefined for 'his running duty', and the whole row is taken. With 'the last 20
    // minutes', a row that ends at 10:00 is corrected from 9:40. The log must show at least one
    // row.
    const choose = (duties: Stretch[]) => {
      const { startTime, endTime } = duties.at(-1)!
      return { startTime: minutes ? endTime - Number(minutes) * MINUTE : startTime, endTime }
    }
    // Remembers where the story stands, so that a refusal of an earlier correction isn't taken for
    // one of this.
    const told = cabin.story.length
    const { startTime } = await correctsLog(cabin, status, choose, Number(seconds) * SECOND)
    // A drive that the engine has recorded can't be corrected.
    const isRefused = cabin.story.slice(told).some((line) => line.includes('"INVALID DUTY"'))
    // The judge learns of the correction only if the app took it. Otherwise it would expect a duty
    // that the log was never allowed to have.
    if (!isRefused) cabin.truth.corrects(status, startTime)
  },
  'sees (no )?satellites'({ make, truth: { now } }, no) {
    now.isWithoutSky = no !== undefined
    // With a device, the engine still tells that the truck moves, so a missing sky alone doesn't
    // make the phone blind.
    now.isBlind = now.isWithoutSky && make === 'no device'
  },
  async 'the cable is loose for 15 seconds'({ cab, time }) {
    cab.device.unplug()
    await time.passes(15 * SECOND)
    cab.device.plugIn()
  },
  'the link is (lost|back)': ({ cab }, what) =>
    what === 'lost' ? cab.device.leavesRange() : cab.device.comesInRange(),
  'no network': (cabin) => hasNetwork(cabin, false),
  'the network is back': (cabin) => hasNetwork(cabin, true),

  'loses his phone, and signs in on a new one': takesNewPhone,
  'looks (away from|at) his phone'(cabin, where) {
    cabin.looksAway = where === 'away from'
  },
  'is asked nothing'(cabin) {
    const { shown } = cabin.app.prompt
    if (shown) fault(cabin, `He is asked "${shown.modalMsg}"`)
  },
  'is asked what he did, and (.+) stands out'(cabin, likeliest) {
    const { buttons = [], main = 0 } = cabin.app.prompt.shown ?? {}
    const proposed = buttons[main] ?? 'no button'
    if (buttons.length === 0 || proposed !== likeliest)
      fault(cabin, `He is asked ${buttons.join('/')}, and ${proposed} stands out`)
  },
  'is asked what he did (from .+)'(cabin, span) {
    const { modalMsg = 'nothing' } = cabin.app.prompt.shown ?? {}
    // The question mark must follow the span directly, so a question that goes on to name a later
    // end is a fault.
    if (!modalMsg.includes(`${span}?`)) fault(cabin, `He is asked "${modalMsg}"`)
  },
  'is (at the wheel|outside)': ({ truth }, where) => {
    truth.now.seat = where === 'outside' ? where : 'wheel'
  },
  'is beside his colleague, who drives'({ carrier, truth }) {
    // The seat is the truth, the reply is what the app can learn of it. 'is at the wheel' changes
    // only the seat, so a day that hands the wheel back also needs the step in which the carrier
    // hears of the stop.
    truth.now.seat = 'beside'
    carrier.holdings.positionReply = { S: '11,,,1', UpdateJobs: 0 }
  },
  'his papers name his colleague': ({ app }) => void Object.assign(app.routeData, { routeCoDriverID: 11 }),
  'has had a co-driver before': ({ app }) => app.storeSettings({ HAS_CO_DRIVER: 1 }),
  /** She sits beside him, and has tapped nothing since she drove: her phone tells his drive, too. */
  'the carrier takes his colleague for the driver'({ carrier }) {
    carrier.holdings.positionReply = { S: '11,,,1', UpdateJobs: 0 }
  },
  'the carrier hears that his colleague has stopped'({ carrier }) {
    carrier.holdings.positionReply = { S: '11,,,0', UpdateJobs: 0 }
  },
  'says that he is (no|the) driver'({ app, truth }, which) {
    if (which === 'the') truth.says(DRIVING)
    truth.saysSeat(which === 'no' ? 'beside' : 'wheel')
    void app.become(which === 'no' ? { seat: 'beside' } : { move: NO_MOVE })
  },
  'takes his break'({ app, truth }) {
    truth.says(OFF_DUTY)
    void app.setCurrentDuty(OFF_DUTY, { takesBreak: true })
  },
  'begins personal conveyance'({ app, truth }) {
    // The second argument marks the choice as a move. The judge then looks for a move in the log
    // and doesn't ask for driving.
    truth.says(OFF_DUTY, true)
    void app.become({ move: IN_PERSONAL_CONVEYANCE })
  },
}

type Stretch = Pick<LogItem, 'startTime' | 'endTime'>

/** He chooses what he corrects on the open page. */
async function correctsLog(
  { time }: Cabin,
  status: Duty,
  choose: (shown: LogItem[]) => Stretch,
  looksFor = 0,
): Promise<Stretch> {
  const { openDutyEdit } = await import('../../src/editor/dutyEdit/dutyEditPage.ts')
  const { setCurrentLogDate } = await import('../../src/elog/day/shownDay.ts')
  // Not awaited: the second that passes next gives the day time to load, before `choose` reads its
  // rows.
  void setCurrentLogDate(todayMidnight())
  await time.passes(SECOND)
  const { eLogData } = await import('../../src/records/log/eLogData.ts')
  const { startTime, endTime } = choose(eLogData.items)
  // The scope collects the effects that the page sets up, so that `stop` can end them. Without it,
  // those of an earlier correction would go on running beside the next one.
  const page = effectScope()
  const edit = page.run(() => openDutyEdit({ startTime, endTime, city: 'Joplin', state: 'MO' }))!
  // The page was opened with the stretch as it was then. A running duty goes on while he looks,
  // and he saves the older end.
  await time.passes(looksFor)
  void edit.save({ status })
  await time.passes(20 * SECOND)
  page.stop()
  void edit.close()
  return { startTime, endTime }
}

/** A truck that moves although the log doesn't say so must be shown on the home page. */
async function watchesHomePage(cabin: Cabin): Promise<void> {
  const { app, make, truck, truth } = cabin
  const { movesBesideLog } = await import('../../src/engine/motion/speeds.ts')
  const { engineHeard, hearing } = await import('../../src/records/engine/engineHeard.ts')
  const { duty, routeData } = app
  const isTold = duty.currentDuty === DRIVING || duty.moveType !== NO_MOVE || routeData.coDriverNotDriving
  const isFast = truck.state.speedKmh > 50 && truth.now.seat !== 'outside' && !truth.now.isBlind
  // A resting driver may sit in another car, so his phone's own speed doesn't count. In the berth, the phone doesn't look for a lost
  // device. A device whose Wi-Fi the phone joins only by turns may have been heard for a few seconds: driving is about to begin.
  const isSeen = make !== 'no device' && engineHeard() !== 'none' && Date.now() - hearing.linkedAt > MINUTE
  // At 60 km/h and Off Duty, with no move and a device linked for two minutes, `movesBesideLog`
  // must be true.
  if (isFast && isSeen && !isTold && !movesBesideLog()) fault(cabin, 'The home page is silent')
}

/** Waits until the last change is a minute old. Then the screen, the log and the carrier must have the same duty. */
async function compare(cabin: Cabin): Promise<void> {
  const { app, hasNetwork, time } = cabin
  await time.passes(80 * SECOND)
  const today = todayMidnight()
  // Rows with a status above ON_DUTY don't count as duties here. A log without a duty gives
  // undefined, which differs from the screen's duty and so is reported.
  const lastOf = (log: { status: number; starttime: number }[]) =>
    log
      .filter(({ status }) => status <= ON_DUTY)
      .sort((one, other) => one.starttime - other.starttime)
      .at(-1)
  const { currentDuty } = app.duty
  const [log, atCarrier] = [await app.readDay(today), serverDay(cabin, today)].map(
    (log) => lastOf(log)?.status,
  )
  // Without a network the carrier can't have heard of the last change, so only the screen and the
  // log are compared.
  if (log !== currentDuty || (hasNetwork && atCarrier !== currentDuty))
    fault(cabin, `The screen has ${currentDuty}, the log ${log}, the carrier ${atCarrier}`)
}

function hasNetwork(cabin: Cabin, isSo: boolean): void {
  cabin.hasNetwork = isSo
  // Keeps the moment at which the carrier stopped hearing from the phone, and forgets it when the
  // network returns.
  cabin.heardUntil = isSo ? undefined : Date.now()
  cabin.app.phone.network.switchTo(isSo ? '4g' : 'none')
}

/**
 * Carries out one step and returns when it is done, so that the steps of a day follow each other.
 * The text is noted first and thus stands in the story above whatever the step causes.
 */
export async function takesStep(cabin: Cabin, text: string): Promise<void> {
  for (const [form, step] of Object.entries(STEPS)) {
    // The anchors apply to the form as a whole, so alternatives in a form must stand in
    // parentheses. A bare "a|b" would match texts that only begin with a or end with b.
    const told = new RegExp(`^${form}$`).exec(text)
    if (!told) continue
    note(cabin, `- ${text}`)
    return void (await step(cabin, ...told.slice(1)))
  }
  // A misspelled step stops the day instead of being passed over.
  throw new Error(`No step is called ${text}`)
}

/** What is wrong with the log on the phone and at the carrier. */
export async function judge(cabin: Cabin): Promise<string[]> {
  const { app, faults, time, truth } = cabin
  // The steps may have left the phone offline. The network and the minutes after it let the phone
  // send what it still holds, before its log is compared with the carrier's.
  hasNetwork(cabin, true)
  await time.passes(12 * MINUTE)
  await app.getUnassignedDrivingFromLocal()
  const first = dayDelta(Math.min(...truth.minutes.keys()), 0)
  for (let day = first; day <= todayMidnight(); day = dayDelta(day, 1)) {
    // A drive belongs to the day in which it starts, so one that crosses midnight is judged once.
    const drives = app.unassignedDriving.drives.filter(({ startTime }) => dayDelta(startTime, 0) === day)
    const rows = (await app.readDay(day)).filter(isDutyOrMove)
    note(cabin, textOf(rows, day))
    for (const { startTime, endTime } of drives)
      note(cabin, `listed as unidentified: ${timeText(startTime)}-${timeText(endTime)}`)
    if (dutiesOf(serverDay(cabin, day)) !== dutiesOf(rows)) fault(cabin, 'The carrier has another log')
    // Joins the faults that the steps have already found, such as a silent home page. All of them
    // are returned together.
    faults.push(...faultsOf(truth, day, rows, drives))
  }
  return faults
}

/**
 * A text of the duties and their starts, to compare two logs regardless of the order of their
 * rows. Moves and the ends of rows play no part in it.
 */
const dutiesOf = (log: { status: number; starttime: number }[]) =>
  log
    .filter(({ status }) => status <= ON_DUTY)
    .map(({ status, starttime }) => `${status} ${starttime}`)
    .sort()
    .join()

/**
 * Opens a new cabin for each telling, plays the steps in order and then judges the log. `shrink`
 * calls this again and again with shorter lists of steps.
 */
export async function tell(wish: Wish, steps: string[]) {
  const cabin = await openCabin(wish)
  for (const text of steps) await takesStep(cabin, text)
  const faults = await judge(cabin)
  return { story: cabin.story, faults }
}
