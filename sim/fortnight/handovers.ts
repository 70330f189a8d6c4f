// How a driver changes phones, and lends his own. Those that he leaves behind are still his, and go on telling what they know.
import { MINUTE } from '../../src/core/text/units.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { endRun, newHandset } from '../restart/startApp.ts'
import {
  chooses,
  dies,
  falls,
  getsNewPhone,
  lastSilence,
  says,
  sharers,
  signsInAgain,
  signsInHere,
  signsOut,
} from './phones.ts'
import { CENTRAL, EASTERN, type InHand, type Person, type World } from './world.ts'

const PHONE = '(phone|other phone|tablet)'

/** Whoever has his other phone in hand has the first one for his other. */
function picksUp(person: Person, called: string): void {
  const { left, handset, app, hands, radio } = person
  const others = called === 'phone' ? 'other phone' : 'phone'
  const name = called === person.called ? others : (called as InHand['called'])
  const next = left.find((one) => one.called === name) ?? {
    ...{ called: name, handset: newHandset(`${person.name}'s ${name}`), app: undefined, radio: undefined },
  }
  const last = { called: person.called, handset, app, hands, radio }
  Object.assign(person, {
    ...next,
    left: [...left.filter((one) => one !== next), last],
    phoneSince: Date.now(),
  })
}

const hasOther = (world: World, person: Person) =>
  !person.isAsleep && !person.runsByTurns && sharers(world, person).length === 0

/** Nobody signs in or out without one. */
function getsNetwork(person: Person): void {
  person.hasNetwork = true
  person.app?.phone.network.switchTo('4g')
}

/** The last one stays behind with what it knows, signed in and without power, or is gone. */
async function takesNext(world: World, person: Person, isLost: boolean): Promise<void> {
  if (!hasOther(world, person)) return
  const from = Date.now()
  dies(world, person)
  endRun(person.app)
  Object.assign(person, { app: undefined, radio: undefined })
  if (isLost) getsNewPhone(world, person)
  else picksUp(person, 'other phone')
  await signsInHere(world, person)
  world.diary.handovers.push({ who: person.name, from, to: Date.now(), isEastern: false })
}

/** The last one stays on, and has a network if it had one. He looks whether this one shows what he does. */
async function signsInOn(world: World, person: Person, called: string, isEastern?: string): Promise<void> {
  if (!hasOther(world, person)) return
  const { diary } = world
  const { name: who } = person
  if (person.app && !person.app.life.isDead()) falls(world, person)
  const from = Date.now()
  picksUp(person, called)
  getsNetwork(person)
  await signsInHere(world, person, isEastern ? EASTERN : CENTRAL)
  const { duty } = diary.words.findLast((word) => word.who === who) ?? { duty: OFF_DUTY }
  if (duty !== DRIVING && duty !== person.app!.duty.currentDuty) await chooses(world, person, duty)
  diary.handovers.push({ who, from, to: Date.now(), isEastern: Boolean(isEastern) })
}

/** A colleague works on his phone, or on another one of his that he has left on, and signs out there. */
async function lends(
  world: World,
  person: Person,
  called: string,
  name: string,
  minutes: string,
): Promise<void> {
  const { driver, called: own, hasNetwork } = person
  // Else that colleague has a phone of his own.
  if (person.isAsleep || world.people.some((other) => other.name === name)) return
  if (called !== own) picksUp(person, called)
  getsNetwork(person)
  if (called === own) await signsOut(world, person)
  const { from } = lastSilence(world, person)
  person.driver = world.carrier.driver(name)
  await signsInHere(world, person)
  void person.app!.setCurrentDuty(ON_DUTY)
  await world.clock.passes(Number(minutes) * MINUTE)
  void person.app!.setCurrentDuty(OFF_DUTY)
  await world.clock.passes(MINUTE)
  await signsOut(world, person)
  person.driver = driver
  if (called === own) {
    // What she does there isn't told to him.
    lastSilence(world, person).from = from
    return signsInAgain(world, person)
  }
  person.hasNetwork = hasNetwork
  lastSilence(world, person).to = Date.now()
  picksUp(person, own)
}

/** He has each of those in hand that he has left on, and at last the present one: they send what they know. */
async function gathers(world: World, person: Person): Promise<void> {
  const left = person.left.filter(({ app }) => app && !app.life.isDead())
  if (left.length === 0) return
  for (const { called } of [...left, { called: person.called }]) {
    await signsInOn(world, person, called)
    await world.clock.passes(3 * MINUTE)
  }
}

export const HANDOVERS: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  'takes his other phone': (world, person) => takesNext(world, person, false),
  'loses his phone, and gets a new one': (world, person) => takesNext(world, person, true),
  [`signs in on his ${PHONE}( in Eastern time)?`]: signsInOn,
  'gathers his phones': gathers,
  /** It has no network, and doesn't know that he has signed in elsewhere. */
  [`goes on with his ${PHONE}`]: (_, person, called) => picksUp(person, called),
  [`his ${PHONE} has no power`]: (_, { left }, called) =>
    endRun(left.find((one) => one.called === called)!.app),
  'signs in anew( in Eastern time)?'(world, person, isEastern) {
    getsNetwork(person)
    return signsInHere(world, person, isEastern ? EASTERN : CENTRAL)
  },
  /** Nobody hears of it. */
  'rests without a phone': (world, person) => void says(world, person, OFF_DUTY),
  [`lends his ${PHONE} to (.*) for (\\d+) minutes`]: lends,
}
