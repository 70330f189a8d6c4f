// What becomes of a driver's phone: it sleeps, runs by turns or loses the app, and asks him when he looks at it again.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayAndTime } from '../../src/core/time/dateTexts.ts'
import type { HomeTimeZone } from '../../src/records/app/timezoneList.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { type App, newHandset } from '../restart/startApp.ts'
import { inPhone } from '../timers.ts'
import { truthfully } from '../weeks/phoneInCab.ts'
import { DUTY_NAMES } from '../weeks/week.ts'
import { type Drive, daysSince, didAt, drivesOf, isUnsigned, silenceAsked, type Word } from './diary.ts'
import { limit } from './limits.ts'
import { waitsFor } from './travel.ts'
import { isAwake, note, opensApp, type Person, signsIn, type World, wakes } from './world.ts'

export const DUTIES: Record<string, Duty> = { 'off duty': OFF_DUTY, sleeper: SLEEPER, 'on duty': ON_DUTY }

export function fallsAsleep(world: World, person: Person): void {
  if (!isAwake(person) || person.runsByTurns) return
  person.app!.phone.lifeCycle.pause()
  person.isAsleep = true
  falls(world, person)
}

export const falls = ({ diary }: World, { name: who }: Person) =>
  diary.silences.push({ who, from: Date.now(), to: Infinity })

export const lastSilence = ({ diary }: World, { name }: Person) =>
  diary.silences.findLast(({ who }) => who === name) ?? { from: Date.now() - MINUTE, to: Date.now() }

export function dies(world: World, person: Person): void {
  if (!person.app || person.app.life.isDead()) return
  const isSilent = person.isAsleep && !person.runsByTurns
  person.runsByTurns = false
  person.app.life.ends()
  if (!isSilent) falls(world, person)
  Object.assign(lastSilence(world, person), { hasEnded: true })
}

/** The phone ends the app meanwhile, at the latest a minute afterwards. If it ended before it had the duty that he chose, he chooses it again. */
export async function diesMeanwhile(
  world: World,
  person: Person,
  step: string,
  does: () => Promise<void>,
  kill: Parameters<App['life']['endsAfter']>,
): Promise<void> {
  const { app, name } = person
  if (!app || !isAwake(person) || person.runsByTurns) return
  const { clock, diary } = world
  const before = diary.words.length
  app.life.endsAfter(...kill)
  await does()
  for (let left = 60; left > 0 && !app.life.isDead(); left--) await clock.passes(SECOND)
  diary.silences.push({ who: name, from: app.life.ends(), to: Infinity, hasEnded: true })
  await looksAtPhone(world, person)
  const word = diary.words.slice(before).find(({ who }) => who === name)
  if (!(step in DUTIES) || word?.isHeard || person.app!.duty.currentDuty === DUTIES[step]) return
  if (word) diary.words.splice(diary.words.indexOf(word), 1)
  await chooses(world, person, DUTIES[step])
}

export async function looksAtPhone(world: World, person: Person): Promise<void> {
  const { app, runsByTurns } = person
  if (!app || (isAwake(person) && !runsByTurns)) return
  person.runsByTurns = false
  if (!runsByTurns) lastSilence(world, person).to = Date.now()
  if (app.life.isDead()) {
    await opensApp(world, person)
    return hearsQuestions(world, person)
  }
  wakes(world, person)
  inPhone(person, () => app.phone.lifeCycle.resume())
  await world.clock.passes(10 * SECOND)
}

/** Who uses the app while something else lies in front brings it back. */
export const looksUp = (world: World, person: Person) => person.runsByTurns && looksAtPhone(world, person)

/** The home page, and a log page that he doesn't touch, would go back to today. */
export async function onLogPage<Result>(
  { clock }: World,
  { hands }: Person,
  time: number,
  work: () => Promise<Result>,
): Promise<Result> {
  hands.noteTap()
  void hands.pushPage('elogedit')
  void hands.setCurrentLogDate(time)
  await clock.passes(10 * SECOND)
  const result = await work()
  void hands.closePage('elogedit')
  return result
}

/** Something else lies in front, and the phone saves power: of each minute, the app runs nine seconds. */
export async function runsByTurns(world: World, person: Person): Promise<void> {
  if (!isAwake(person) || person.runsByTurns) return
  const { clock, diary } = world
  const app = person.app!
  person.runsByTurns = true
  const saving = { who: person.name, from: Date.now(), to: Infinity }
  diary.savings.push(saving)
  app.phone.lifeCycle.pause()
  const isSo = () => person.runsByTurns && person.app === app && !app.life.isDead()
  while (isSo()) {
    person.isAsleep = true
    await clock.passes(51 * SECOND)
    if (!isSo()) break
    wakes(world, person)
    await clock.passes(9 * SECOND)
  }
  saving.to = Date.now()
}

export async function signsOut(world: World, person: Person): Promise<void> {
  await looksAtPhone(world, person)
  if (!person.app) return
  void person.hands.logOut()
  const { lifeCycle } = person.app.phone
  for (let left = 10; left > 0 && !lifeCycle.exited; left--) await world.clock.passes(15 * SECOND)
  if (!lifeCycle.exited) throw new Error(`${person.name} can't sign out`)
  Object.assign(person, { app: undefined, radio: undefined })
  falls(world, person)
  Object.assign(lastSilence(world, person), { hasEnded: true })
}

/** A tablet that stays in the truck is his when his colleague has signed out. */
export async function signsInAgain(world: World, person: Person, zone?: HomeTimeZone): Promise<void> {
  if (person.app) return
  await waitsFor(world, () => !sharers(world, person).some(({ app }) => app))
  await signsInHere(world, person, zone)
}

async function isSignedInHere({ carrier }: World, { driver, handset }: Person): Promise<boolean> {
  const { details = '{}', isSignedIn } = carrier.holdings.devices[driver.id] ?? {}
  return isSignedIn === true && JSON.parse(details).uuid === (await handset.device.details()).uniqueId
}

/** Who has signed in elsewhere since is asked to sign in once the phone has heard of that. */
export async function signsInHere(world: World, person: Person, zone?: HomeTimeZone): Promise<void> {
  lastSilence(world, person).to = Date.now()
  for (let left = 40; left > 0 && person.app?.topPage() !== 'login'; left--) {
    if (person.app && !person.app.life.isDead()) {
      await world.clock.passes(15 * SECOND)
      if (await isSignedInHere(world, person)) return
    } else {
      await opensApp(world, person)
      hearsQuestions(world, person)
    }
  }
  await signsIn(world, person, zone)
}

export const sharers = ({ people }: World, person: Person) =>
  people.filter((other) => other !== person && other.handset === person.handset)

/** He has signed out on his old one. */
export function getsNewPhone({ people }: World, person: Person): void {
  if (person.app) return
  person.handset = newHandset(`${person.name} ${people.length} ${Date.now()}`)
  person.phoneSince = Date.now()
}

/** He taps it, sees that it's wrong, and taps what stood there. */
export async function tapsWrong(world: World, person: Person, wrong: Duty): Promise<void> {
  const shown = person.app?.duty.currentDuty
  if (shown === undefined || shown === DRIVING || shown === wrong) return
  await chooses(world, person, wrong)
  await chooses(world, person, shown)
}

export async function chooses(world: World, person: Person, status: Duty): Promise<void> {
  if (!isAwake(person)) return
  const { chooseCurrentDuty, saveCurrentDuty } = person.hands
  void chooseCurrentDuty()
  await world.clock.passes(5 * SECOND)
  if (!isAwake(person)) return
  const word = says(world, person, status)
  void saveCurrentDuty({ status }).then(() => Object.assign(word, { isHeard: true }))
  await world.clock.passes(2 * SECOND)
}

export function says(world: World, person: Person, duty: Duty, more: Partial<Word> = {}): Word {
  note(world, person, `says ${DUTY_NAMES[duty]}`)
  const word = { who: person.name, at: Date.now(), duty, ...more }
  world.diary.words.push(word)
  return word
}

/** So soon he has read what he is asked. */
export const READS_WITHIN = 5 * SECOND

/** He answers what he is asked, and what he says is true. */
export function hearsQuestions(world: World, person: Person): void {
  const app = person.app!
  const looks = setInterval(() => {
    if (app.life.isDead()) return clearInterval(looks)
    if (person.readsFrom && Date.now() < person.readsFrom) return
    if (person.app !== app) return
    const { prompt, modalButton, phone } = app
    const { shown } = prompt
    // A colleague may have borrowed it.
    const [who] = person.driver.name.split(' ')
    const asked = { who, on: person.handset, at: Date.now() }
    if (shown) {
      const button = buttonFor(world, person, shown)
      const answer = shown.buttons[button - 1]
      note(world, person, `is asked: ${shown.modalTitle} ${shown.modalMsg} He says ${answer}`)
      world.diary.questions.push({ ...asked, title: shown.modalTitle, text: shown.modalMsg, answer })
      modalButton(button)
      if (shown.modalTitle === 'MOTION DETECTED') takesBackRide(world, person)
    }
    const last = world.diary.questions.findLast((one) => one.who === who)
    for (const { title, message, choices } of phone.dialogs.open.toReversed()) {
      note(world, person, `is told: ${title} ${message} ${choices}`)
      world.diary.questions.push({ ...asked, title, text: message, answer: choices[0] })
      const rightNow = world.aheadBy === 0 ? 'The clock is right' : ''
      const { device } = person.vehicle ?? {}
      const name =
        last?.title === 'MOTION DETECTED'
          ? rideAsked(world, person, last.text)?.vehicle
          : person.vehicle?.name
      // He buys other fuel than the purchase that his full phone has refused.
      const gaveUp = title === 'NOT SAVED' ? 'Discard' : ''
      const own = choices.find(
        (choice) => [name, rightNow, gaveUp].includes(choice) || (device && choice.endsWith(device.address)),
      )
      phone.dialogs.answer(own ?? choices[0] ?? 'dismisses')
    }
  }, READS_WITHIN)
}

const takesBackRide = limit('ride at work', ({ diary }: World, { name, vehicle }: Person) => {
  const rides = diary.drives.filter(({ riders }) => riders.includes(name))
  const parked = rides.findLastIndex((ride) => ride.vehicle === vehicle?.name)
  const [home, ...later] = rides.slice(parked + 1)
  const next = later.find((ride) => ride.vehicle.startsWith('Truck'))
  for (const day of home ? daysSince(home.from) : [])
    if (!next || day < next.from) isUnsigned(diary, name, day)
})

/** The log has guessed a drive from the time on with which the question begins. */
function rideAsked({ diary }: World, { name }: Person, question: string): Drive | undefined {
  const rides = diary.drives.filter(({ riders }) => riders.includes(name))
  const beginsIn = ({ from, to }: Drive) => {
    for (let at = from; at < Math.min(to, Date.now()); at += MINUTE)
      if (question.startsWith(dayAndTime(at))) return true
    return false
  }
  return rides.findLast(beginsIn) ?? rides.at(-1)
}

function buttonFor(
  world: World,
  person: Person,
  { modalTitle, modalMsg, buttons }: { modalTitle: string; modalMsg: string; buttons: string[] },
): number {
  if (['ASSIGN TRACTOR', 'CHANGE TRACTOR?'].includes(modalTitle))
    return person.vehicle && modalMsg.includes(person.vehicle.name) ? 1 : buttons.length
  if (modalTitle === 'MOTION DETECTED') {
    const ride = rideAsked(world, person, modalMsg)
    return ride?.who === person.name && ride.vehicle.startsWith('Truck') ? 1 : buttons.length
  }
  const question = { at: Date.now(), text: modalMsg }
  const asked = silenceAsked(world.diary, person.name, question) ?? lastSilence(world, person)
  if (modalTitle === 'DID YOU DRIVE?') return drivesOf(world.diary, person.name).length > 0 ? 1 : 2
  if (modalTitle !== 'DRIVER SELECTION') return truthfully(buttons, didAt(world.diary, person.name, asked))
  const last = world.diary.drives.findLast(({ riders }) => riders.includes(person.name))
  if (modalMsg.endsWith('Did you drive?')) return last?.who === person.name ? 1 : 2
  // Who waits for the truck is going to drive it.
  return !person.vehicle || person.vehicle.wheel === person ? 1 : 2
}
