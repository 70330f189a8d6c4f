// The steps in which a history is told, as "takes A; no network; 7:00; on duty". They are Dale's, from 9 June on.
import { DOWNLOAD_ELD_TO_DEVICE, SEND_ELD_LOG, SEND_NEW_ASSETS } from '../../src/core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, instantOf, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { randomFrom } from '../random.ts'
import { isDuty, serverDay } from '../weeks/audit.ts'
import { clockIsWrong } from '../weeks/happenings.ts'
import { catchUp } from '../weeks/phoneInCab.ts'
import { minuteAfter, note, timeText } from '../weeks/week.ts'
import {
  beginsInTruck,
  claimsSixteenHours,
  correctsPlace,
  entersOdometer,
  explainsViolation,
  movesInYard,
  takesTruck,
  waits,
  writesNote,
} from './additions.ts'
import { type Fleet, newFleet, type Phone, type Trucker } from './fleet.ts'
import { acceptsDrive, drives, goes, hasNetwork, officeChanges, officeNotes, signsDay } from './happenings.ts'
import { isToldUnsigned, untruthIn } from './judge.ts'
import { fillsIn } from './papers.ts'
import {
  CENTRAL,
  comesToRest,
  EASTERN,
  findsAppAlive,
  loses,
  signsOut,
  switchesOff,
  takes,
} from './phones.ts'
import { timeGoesOn } from './run.ts'
import { takesBack } from './sayings.ts'

type Step = (dale: Trucker, fleet: Fleet, ...told: string[]) => unknown

const DUTIES = { 'off duty': OFF_DUTY, sleeper: SLEEPER, driving: DRIVING, 'on duty': ON_DUTY } as const
type DutyName = keyof typeof DUTIES
const DUTY = `(${Object.keys(DUTIES).join('|')})`
const DAY = '(yesterday|today)'
const SPAN = '(\\d+:\\d+)-(\\d+:\\d+)'

const dayOf = (name: string) => dayDelta(todayMidnight(), name === 'yesterday' ? -1 : 0)
const timeOf = (clock: string, day = 'today') => {
  const [hour, minute] = clock.split(':').map(Number)
  return dayOf(day) + hour * HOUR + minute * MINUTE
}

/** The carrier's row of a duty: the day's first one, or the last one of this `name`. */
function dutyOf(dale: Trucker, day: string, name?: string) {
  const duties = serverDay(dale, dayOf(day)).filter(isDuty)
  return name ? duties.findLast(({ status }) => status === DUTIES[name as DutyName])! : duties[0]
}

const STEPS: Record<string, Step> = {
  async '(\\d+):(\\d+)( next day| the day after| three days later)?'(_, fleet, hour, minute, later = '') {
    const time = { hour: Number(hour), minute: Number(minute), second: 20 }
    const day = 9 + ['', ' next day', ' the day after', ' three days later'].indexOf(later)
    await timeGoesOn(fleet, instantOf({ year: 2026, month: 6, day, ...time }))
  },
  'takes (.)( in Eastern time)?': (dale, fleet, name, isEastern) =>
    takes(dale, phoneOf(fleet, name), isEastern ? EASTERN : CENTRAL),
  'takes (.) at the second try': (dale, fleet, name) => takesAtSecondTry(dale, phoneOf(fleet, name)),
  'takes (.), and the app ends (\\d+) writes after the sign-in has begun': (dale, fleet, name, writes) =>
    takesAtSecondTry(dale, phoneOf(fleet, name), Number(writes)),
  'Renee takes (.)': (_, fleet, name) => takes(fleet.truckers[1], phoneOf(fleet, name)),
  'goes on with (.)': (dale, fleet, name) => goesOnWith(dale, phoneOf(fleet, name)),
  'looks at his log': looksAtLog,
  'signs out': signsOut,
  async 'his app is dead for half an hour'({ app, time }) {
    app.life.ends()
    time.sleeps(30 * MINUTE)
  },
  'the battery of (.) dies': (_, fleet, name) => switchesOff(phoneOf(fleet, name)),
  'his battery dies': runsEmpty,
  'loses it': (dale, fleet) => loses(fleet, dale),
  async 'Renee works on (.) until (.*)'(_, fleet, name, clock) {
    const [, renee] = fleet.truckers
    await takes(renee, phoneOf(fleet, name))
    await goes(renee, ON_DUTY)
    await timeGoesOn(fleet, timeOf(clock))
    await signsOut(renee)
  },

  '(off duty|sleeper|on duty)': (dale, _, name) => goes(dale, DUTIES[name as Exclude<DutyName, 'driving'>]),
  async 'on duty in truck (\\d+)'(dale, _, truck) {
    await takesTruck(dale, Number(truck))
    await goes(dale, ON_DUTY)
    await hasSaid(beginsInTruck(dale, Number(truck)))
  },
  'works in truck (\\d+)': (dale, _, truck) => hasSaid(beginsInTruck(dale, Number(truck))),
  'drives (\\d+) minutes': (dale, _, minutes) => drives(dale, Number(minutes) * MINUTE),
  'accepts a drive (.*)-(.*)': (dale, _, from, until) => acceptsDrive(dale, timeOf(from), timeOf(until)),
  [`enters ${DUTY}(?: for ${DAY})? ${SPAN}`]: (dale, _, name, day, from, until) =>
    enters(dale, timeOf(from, day), timeOf(until, day), DUTIES[name as DutyName]),
  inspects: (dale, fleet) => fillsIn(fleet, dale, 'inspection'),
  fuels: (dale, fleet) => fillsIn(fleet, dale, 'fuel'),
  [`waits ${DAY} ${SPAN}`]: (dale, _, day, from, until) =>
    hasSaid(waits(dale, timeOf(from, day), timeOf(until, day))),
  [`claims 16 hours for ${DAY}`]: (dale, _, day) => hasSaid(claimsSixteenHours(dale, timeOf('9:05', day))),
  [`enters the odometer of ${DAY} (\\d+:\\d+)`]: (dale, _, day, clock) =>
    hasSaid(entersOdometer(dale, timeOf(clock, day), 123_456)),
  [`writes a note for ${DAY} (\\d+:\\d+)`]: (dale, _, day, clock) =>
    hasSaid(writesNote(dale, timeOf(clock, day), 'Gate 7')),
  [`explains his violation of ${DAY}`]: (dale, _, day) =>
    hasSaid(explainsViolation(dale, dayOf(day), 'Waited for the forklift')),
  [`makes ${DAY} ${SPAN} (a yard move|plain work)`]: (dale, _, day, from, until, what) =>
    hasSaid(movesInYard(dale, timeOf(from, day), timeOf(until, day), what === 'a yard move')),
  'signs yesterday': (dale) => signsDay(dale, dayOf('yesterday')),
  'signs the day before yesterday': (dale) => signsDay(dale, dayDelta(todayMidnight(), -2)),
  async 'takes back his signature of yesterday'(dale) {
    const { removeLogSignOff } = await dale.app.hands()
    void removeLogSignOff(dayOf('yesterday'))
    await dale.time.passes(5 * SECOND)
    // The day was certified under no duties any more.
    dale.signed.set(dayOf('yesterday'), '')
  },
  'his phone has never kept what they agreed on': ({ app }) => app.db.write('DELETE FROM agreed'),
  [`corrects the place of ${DAY} ${SPAN}`]: (dale, _, day, from, until) =>
    hasSaid(correctsPlace(dale, timeOf(from, day), timeOf(until, day))),
  'his phone forgets( most of)? yesterday': (dale, _, most) => forgetsRows(dale, most ? 8 * HOUR : -1),

  // For the judge: what is true from now on, whatever the phones have made of it.
  [`was ${DUTY}(?: ${DAY})? ${SPAN}`]: ({ diary }, _, name, day, from, until) =>
    diary.correct(timeOf(from, day), timeOf(until, day), DUTIES[name as DutyName]),
  'his log is right': async (dale) => {
    for (const day of ['yesterday', 'today']) {
      const fault = untruthIn(await dale.app.readDay(dayOf(day)), dale)
      if (fault) dale.faults.push(fault)
    }
  },
  'has been told that a day he had signed has changed': (dale) => {
    if (!isToldUnsigned(dale)) dale.faults.push({ kind: 'not told of a signed day', text: dale.name })
  },

  'the clocks run ahead by (\\d+) hours': (_, { truckers }, hours) =>
    clockIsWrong(truckers, Number(hours) * HOUR, 5 * MINUTE),
  'the carrier keeps twelve texts': ({ carrier }) => {
    carrier.holdings.dropsClaims = true
  },
  'no network': (dale) => hasNetwork(dale, 'none'),
  'all is sent': catchUp,
  [`sends ${DAY} again`]: async (dale, _, day) => {
    await dale.app.queueAgain(dayOf(day), dayOf(day))
    void dale.app.uploadELD('once more')
    await dale.time.passes(10 * SECOND)
  },
  async [`sends ${DAY} again( on a full phone)?, and is killed before it can store the answer`](
    dale,
    _,
    day,
    isFull,
  ) {
    const { app, time } = dale
    await app.queueAgain(dayOf(day), dayOf(day))
    app.life.refusesWrites(Infinity, isFull ? '' : 'elog')
    void app.uploadELD('once more')
    await time.passes(5 * SECOND)
    app.life.ends()
    await findsAppAlive(dale)
  },
  'no answers come': ({ carrier }) => carrier.suffer({ kind: 'loses replies', command: SEND_ELD_LOG }),
  'the carrier takes no log': ({ carrier }) => carrier.suffer({ kind: 'down', command: SEND_ELD_LOG }),
  async 'the carrier takes his log and no trailer'({ app, carrier, time }) {
    carrier.suffer({ kind: 'down', command: SEND_NEW_ASSETS, times: Infinity })
    app.phone.network.switchTo('4g')
    void app.uploadELD('before the trailer')
    await time.passes(10 * SECOND)
    app.phone.network.switchTo('none')
  },
  async 'takes C, which gets no log until 23:00, and sleeps from 20:00 on'(dale, fleet) {
    const { suffer } = dale.carrier
    const trouble = { kind: 'breaks', command: DOWNLOAD_ELD_TO_DEVICE, times: Infinity } as const
    dale.carrier.suffer = (what = trouble) => suffer(what)
    await takes(dale, phoneOf(fleet, 'C'))
    await timeGoesOn(fleet, timeOf('20:00'))
    await goes(dale, SLEEPER)
    await timeGoesOn(fleet, timeOf('23:00'))
    dale.carrier.suffer = suffer
  },

  [`the office notes something on ${DAY}`]: (dale, _, day) => officeNotes(dale, dutyOf(dale, day)),
  [`the office notes something on what he did ${DAY} at (\\d+:\\d+)`]: (dale, _, day, clock) => {
    const duty = serverDay(dale, dayOf(day)).find((row) => isDuty(row) && timeOf(clock, day) < row.endtime)
    if (!duty) throw new Untellable('The carrier has heard nothing of it')
    officeNotes(dale, duty)
  },
  [`the office turns ${DAY} into ${DUTY}`]: (dale, _, day, name) =>
    officeChanges(dale, dutyOf(dale, day), DUTIES[name as DutyName]),
  [`the office turns the ${DUTY}( of yesterday)? into ${DUTY}`]: (dale, _, before, day, name) =>
    officeChanges(dale, dutyOf(dale, day ? 'yesterday' : 'today', before), DUTIES[name as DutyName]),
}

export async function tell(history: string): Promise<Fleet> {
  const fleet = newFleet(['A', 'B', 'C'], ['Dale', 'Renee'], '2026-06-09T06:00:20')
  // Nothing happens by chance.
  for (const trucker of fleet.truckers) trucker.random = { ...randomFrom(1), chance: () => false }
  for (const text of history.split('; ')) await takesStep(text, fleet)
  return fleet
}

/** Steps for which Dale needs no phone: time passes, others act, or he takes a phone. */
const NEEDS_NO_PHONE = /^(\d|takes|the |Renee|was )/

async function takesStep(text: string, fleet: Fleet): Promise<void> {
  if (!fleet.truckers[0].phone && !NEEDS_NO_PHONE.test(text)) throw new Untellable('He has no phone')
  for (const [form, step] of Object.entries(STEPS)) {
    const told = new RegExp(`^${form}$`).exec(text)
    if (told) return void (await step(fleet.truckers[0], fleet, ...told.slice(1)))
  }
  throw new Error(`No step is called ${text}`)
}

/** Thrown at a step that can't happen: the history would show nothing. */
export class Untellable extends Error {}

async function hasSaid(said: Promise<boolean>): Promise<void> {
  if (!(await said)) throw new Untellable("His phone doesn't have it")
}

const phoneOf = ({ phones }: Fleet, name: string) => phones.find((phone) => phone.name === name)!

/** The driver unlocks his phone, and has it in his hand for some minutes. */
async function looksAtLog({ app, time }: Trucker): Promise<void> {
  if (app.topPage() !== 'home') throw new Error(`He sees ${app.topPage()}`)
  app.phone.lifeCycle.resume()
  await time.passes(5 * MINUTE)
}

/** The battery dies. Until now, the phone has told the driver's log. */
async function runsEmpty(trucker: Trucker): Promise<void> {
  await comesToRest(trucker)
  note(trucker, `has an empty battery in ${trucker.phone!.name}`)
  switchesOff(trucker.phone!)
  Object.assign(trucker, { phone: undefined, toldUntil: minuteAfter(Date.now()) })
}

/** The driver doesn't sign in on this phone. It has no network, and doesn't know that he has worked elsewhere. */
async function goesOnWith(trucker: Trucker, phone: Phone): Promise<void> {
  await comesToRest(trucker)
  note(trucker, `goes on with phone ${phone.name}, which has no network`)
  Object.assign(trucker, { phone, handsets: [phone.handset], app: phone.app, lastPhone: phone })
}

async function enters(trucker: Trucker, starttime: number, endtime: number, status: Duty): Promise<void> {
  if (endtime > Date.now()) throw new Untellable('Nobody knows what he will do')
  note(trucker, `enters ${status} for ${timeText(starttime)}-${timeText(endtime)}`)
  const { layDutyOver } = await trucker.app.hands()
  const duty = { status, starttime, endtime, city: 'Joplin', state: 'MO', manualEdit: true }
  void layDutyOver(duty, { once: true }).then(({ outcome }) => {
    if (outcome !== 'changed') return
    trucker.diary.correct(starttime, endtime, status)
    takesBack(trucker, starttime, endtime)
  })
  await trucker.time.passes(5 * SECOND)
}

/** The phone loses the end of yesterday's log. The carrier still has it. */
async function forgetsRows(trucker: Trucker, after: number): Promise<void> {
  await catchUp(trucker)
  const day = dayOf('yesterday')
  await trucker.app.db.write('DELETE FROM elog WHERE logdate = ? AND starttime > ?', [day, day + after])
}

/** The carrier lets the driver in, but its answer gets lost, or the app ends after some `writes`. He tries once more. */
async function takesAtSecondTry(trucker: Trucker, phone: Phone, writes = 0): Promise<void> {
  const { random } = trucker
  const lots = [true, writes > 0]
  trucker.random = { ...random, chance: () => lots.shift() ?? false, below: () => writes - 1 }
  await takes(trucker, phone)
  trucker.random = random
}
