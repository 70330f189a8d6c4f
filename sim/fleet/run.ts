import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { type Random, randomFrom } from '../random.ts'
import { type Fault, type Fleet, newFleet, type Trucker } from './fleet.ts'
import { colleagueOn, freePhones, goes, isInRightZone, someTime, somethingHappens } from './happenings.ts'
import { faultsOf, faultsOfRest } from './judge.ts'
import { tellLongSleep } from './longSleep.ts'
import { comesToRest, sendsWhatWaits, signsOut, switchesOff, takes, unsent } from './phones.ts'

export const HAPPENINGS = 30

/** In the second and the third, the clocks change after two days. */
const BEGINNINGS = ['2026-06-08T06:00:20', '2026-10-30T06:00:20', '2026-03-06T06:00:20']

/** Plays the random week of this seed. If some happenings are left out, all others stay as they are, at their times. */
export async function runFleet(seed: number, leftOut: number[] = []) {
  const fleet = newFleet(['A', 'B', 'C'], ['Dale', 'Renee'], BEGINNINGS[seed % 3])
  const { phones, truckers, story } = fleet
  const firstDay = todayMidnight()
  try {
    for (const [place, trucker] of truckers.entries()) await takes(trucker, phones[place])
    let at = Date.now()
    for (let number = 1; number <= HAPPENINGS; number++) {
      const random = randomFrom(1000 * seed + number)
      if (random.chance(3)) {
        await goHome(fleet, random)
        at += (30 + random.below(40)) * HOUR
      } else at += someTime(random)
      await timeGoesOn(fleet, at)
      if (leftOut.includes(number)) continue
      story.push(`${number}.`)
      await somethingHappens(fleet, random)
    }
    return { story, faults: await settle(fleet, firstDay) }
  } catch (error) {
    const { message = String(error), stack = '' } = error as Error
    return { story, faults: [{ kind: message.replace(/\d.*/s, ''), text: stack }] }
  }
}

/** The drivers go home for a weekend. Some forget to go off duty, and their phones stay as they are. */
async function goHome({ truckers, story }: Fleet, random: Random): Promise<void> {
  story.push('A weekend')
  for (const trucker of truckers) {
    if (!trucker.phone) continue
    await comesToRest(trucker)
    if (random.chance(70)) await goes(trucker, random.oneOf([OFF_DUTY, SLEEPER]))
  }
}

/** Time passes. The phones sleep until the last minute. */
export async function timeGoesOn(fleet: Fleet, until: number): Promise<void> {
  const { time, truckers } = fleet
  for (const trucker of truckers) {
    if (trucker.phone) await comesToRest(trucker)
    trucker.didAsleep = trucker.duty
  }
  const from = Date.now()
  const ms = until - Date.now()
  if (ms > 2 * MINUTE) time.sleeps(ms - MINUTE)
  if (ms > 0) await time.passes(Math.min(ms, MINUTE))
  tellLongSleep(fleet, from)
}

/** Each driver goes back to every phone that still knows something of his, until nothing waits anywhere. */
export async function settle(fleet: Fleet, firstDay: number): Promise<Fault[]> {
  const { carrier, phones, story } = fleet
  // Some drivers have never signed in.
  const truckers = fleet.truckers.filter(({ lastPhone }) => lastPhone)
  story.push('All catch up.')
  carrier.suffer()
  for (const trucker of truckers) {
    if (trucker.phone) await sendsAll(trucker)
    for (const phone of phones) {
      if (phone === trucker.phone || (await unsent(phone, trucker)).length === 0) continue
      const holder = truckers.find((other) => other.phone === phone)
      if (holder) await signsOut(holder)
      const colleague = colleagueOn(fleet, phone, trucker)
      if (colleague) {
        await takes(colleague, phone)
        await signsOut(colleague)
      }
      const last = trucker.phone
      await takes(trucker, phone)
      if (last) switchesOff(last)
      await sendsAll(trucker)
    }
  }
  for (const trucker of truckers) {
    // The driver's phone may have the days of another home terminal, or not know that he works elsewhere.
    if (trucker.phone && !isInRightZone(trucker)) await signsOut(trucker)
    if (!trucker.phone) await takes(trucker, freePhones(fleet)[0])
    await sendsAll(trucker)
  }
  // A new phone fetches two weeks. If it had another home terminal, the first of these days begins in the middle, so that one isn't judged.
  const since = Math.max(dayDelta(firstDay, -2), dayDelta(todayMidnight(), -13))
  const faults: Fault[] = []
  for (const trucker of truckers) faults.push(...(await faultsOf(trucker, since)))
  for (const trucker of truckers) faults.push(...(await faultsOfRest(trucker, since)))
  return faults
}

/** Sends all that waits. Days that the office has changed are sent once more, as the answer brings the office's version. */
async function sendsAll(trucker: Trucker): Promise<void> {
  await comesToRest(trucker)
  await sendsWhatWaits(trucker)
  const { officeEdits } = trucker.carrier.holdings
  for (const { from, until } of officeEdits[trucker.driver.id] ?? [])
    await trucker.app.queueAgain(dayDelta(from, 0), dayDelta(until - MINUTE, 0))
  await sendsWhatWaits(trucker)
}
