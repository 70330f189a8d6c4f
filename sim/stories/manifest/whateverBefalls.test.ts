/*
 * Puts a driver's papers through fifty random steps and checks after each one that the phone still
 * tells what he wrote. Each step draws a happening from a list, runs it on the shared desk and
 * lets some time pass; a dead app is started again before the next. At the end the phone catches
 * up and hears the office, and only then are the carrier's records judged and compared with the
 * phone's. The choices come from the random source of a seeded world.
 */
import { expect, test } from 'vitest'
import { SEND_NEW_ASSETS } from '../../../src/core/commands.ts'
import { HOUR, MINUTE } from '../../../src/core/text/units.ts'
import { beginWeek, newWorld, seeds } from '../../weeks/beginning.ts'
import { choose, DUTIES, networkChange, serverTrouble } from '../../weeks/happenings.ts'
import { catchUp, signIn } from '../../weeks/phoneInCab.ts'
import { note } from '../../weeks/week.ts'
import { grow } from './atCarrier.ts'
import {
  answerOf,
  completes,
  corrects,
  type Desk,
  dies,
  hasFullPhone,
  hearsLate,
  hearsOffice,
  inspects,
  looksUp,
  newDesk,
  officeCorrects,
  startsAgain,
  takesOtherPhone,
} from './desk.ts'
import { disagreements, faultsAtCarrier, faultsOnPhone } from './judge.ts'

const STEPS = 50

function refusesTrailers(desk: Desk): void {
  note(desk, 'server refuses new trailers')
  desk.carrier.suffer({ kind: 'refuses', command: SEND_NEW_ASSETS, times: 1 + desk.random.below(4) })
}

const changesDuty = (desk: Desk) => choose(desk, desk.random.oneOf(DUTIES))

/**
 * A happening that is listed more often is drawn more often: corrects has three of the 17 places,
 * dies only one.
 */
const LOTS = [
  ...[inspects, inspects, corrects, corrects, corrects, completes, refusesTrailers, looksUp, changesDuty],
  ...[officeCorrects, officeCorrects],
  ...[dies, hasFullPhone, hasFullPhone, networkChange, networkChange, serverTrouble],
]

/**
 * On failure the message tells the story so far before the faults, so the steps that led there can
 * be read.
 */
function expectNone({ story }: Desk, faults: string[]): void {
  if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
}

const TWO_PHONES = [...LOTS, takesOtherPhone, takesOtherPhone]

test.each([
  ...seeds('1-3').map((seed) => ({ seed, phones: 'one phone', lots: LOTS })),
  ...seeds('1-2').map((seed) => ({ seed, phones: 'two phones', lots: TWO_PHONES })),
])(
  'whatever befalls his papers, phone and carrier tell what the driver wrote ($seed, $phones)',
  async ({ seed, lots }) => {
    const world = newWorld(seed)
    grow(world)
    const begun = await beginWeek(world)
    const desk: Desk = Object.assign(begun, newDesk())
    await signIn(desk)
    // With odometers, the app tells the carrier the last one of each day.
    Object.assign(desk.app.routeData, { routeODStart: 1000, routeODEnd: 1200 })
    hearsLate(desk, desk.app)
    const { random, time } = desk

    for (let step = 0; step < STEPS; step++) {
      if (desk.app.life.isDead()) await startsAgain(desk)
      await random.oneOf<(desk: Desk) => unknown>(lots)(desk)
      await time.passes(random.below(random.oneOf([MINUTE, 12 * MINUTE])))
      if (random.chance(15)) time.sleeps(random.below(12 * HOUR))
      // A dead app can't be asked. No answer counts as no faults.
      if (!desk.app.life.isDead()) expectNone(desk, (await answerOf(desk, faultsOnPhone(desk))) ?? [])
    }
    await catchUp(desk)
    // Trailers that were made on a phone can only be sent from there.
    if (lots === TWO_PHONES) {
      await takesOtherPhone(desk)
      await catchUp(desk)
    }
    await time.passes(2 * MINUTE)
    await hearsOffice(desk)
    await time.passes(MINUTE)
    expectNone(desk, await faultsOnPhone(desk, true))
    expectNone(desk, [...faultsAtCarrier(desk), ...(await disagreements(desk))])
  },
  10 * MINUTE,
)
