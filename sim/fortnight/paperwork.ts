// What a driver enters on all the other pages of his phone, by `weeks/papers/`, and what his office corrects, in the words of `deeds.ts`.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { randomFrom } from '../random.ts'
import { isDuty, isSigned, serverDay } from '../weeks/audit.ts'
import { inspect, PAPERWORK, stopBilling } from '../weeks/papers/deeds.ts'
import type { Clerk } from '../weeks/papers/entries.ts'
import { isUnsigned } from './diary.ts'
import { hasCertified, says } from './mishaps.ts'
import { DUTIES } from './phones.ts'
import { isAwake, note, type Person, type World } from './world.ts'

/** What the phone tells him of it is in his `entries`. Who inspects a trailer before his trip hauls it. */
async function enters(world: World, person: Person, kind: string): Promise<void> {
  if (!isAwake(person) || person.runsByTurns) return
  const { entries, diary, clock } = world
  const { life, hands, routeData } = person.app!
  const { routeTrackingID: document } = routeData
  const random = randomFrom(entries.length)
  const trailer = `Trailer 900${random.below(4)}`
  let certified: number | undefined
  const clerk: Clerk = {
    ...{ entries, random, passes: clock.passes, isAppDead: life.isDead, hands },
    notes(entry) {
      note(world, person, `${entry.kind} ${entry.number} is ${entry.outcome}`)
      person.entries.add(entry)
      if (entry.kind === 'certified day' && entry.outcome === 'stored') certified = entry.place
      if (kind === 'inspection' && entry.outcome === 'stored')
        says(world, person, { document, trailer }, document)
    },
  }
  await (kind === 'inspection' ? inspect(clerk, trailer) : PAPERWORK[kind](clerk))
  if (certified) {
    const rows = await person.app!.readDay(certified)
    hasCertified(diary, person, certified, rows.filter(isDuty))
  }
  // If the app died meanwhile, he may haul the one or the other.
  if (kind === 'inspection' && entries.at(-1)?.outcome === 'unknown')
    diary.loads.push({ who: person.name, at: Date.now(), document, trailer })
}

/** "yesterday", "17:30". */
export function timeOf(day: string, clock: string): number {
  const [hour, minute] = clock.split(':').map(Number)
  return dayDelta(todayMidnight(), day === 'yesterday' ? -1 : 0) + hour * HOUR + minute * MINUTE
}

/** The office changes what the carrier has heard of that time. */
function isTurned({ carrier, diary }: World, { driver, name: who }: Person, at: number, duty: Duty): void {
  const row = serverDay({ carrier, driver }, dayDelta(at, 0)).find(
    (one) => isDuty(one) && one.starttime <= at && at < one.endtime,
  )!
  carrier.officeEdits(driver.id, row.starttime, { DUTYSTATUS: duty })
  diary.corrections.push({ who, byOffice: true, at: Date.now(), duty, from: row.starttime, to: row.endtime })
  isUnsigned(diary, who, at)
}

/** No driving of yesterday, and nothing beside it. */
export function plainDuty({ carrier }: World, { driver }: Person) {
  const day = dayDelta(todayMidnight(), -1)
  const rows = serverDay({ carrier, driver }, day)
  return rows.find(
    (row) =>
      [OFF_DUTY, SLEEPER, ON_DUTY].includes(row.status) &&
      row.starttime > day &&
      // The carrier would change a violation at that time, too.
      rows.every(
        (other) => other === row || other.endtime <= row.starttime || other.starttime >= row.endtime,
      ),
  )
}

/** The office takes work of yesterday for a rest, or one rest for the other. Of a day that it knows to be certified it changes nothing. */
async function isCorrected(world: World, person: Person): Promise<void> {
  const { carrier, diary } = world
  const { app, driver, name: who } = person
  const day = dayDelta(todayMidnight(), -1)
  const plain = plainDuty(world, person)
  if (!plain || !app || isSigned({ carrier, driver }, day)) return
  const duty: Duty = plain.status === OFF_DUTY ? SLEEPER : OFF_DUTY
  carrier.officeEdits(driver.id, plain.starttime, { DUTYSTATUS: duty })
  diary.corrections.push({
    who,
    byOffice: true,
    at: Date.now(),
    duty,
    from: plain.starttime,
    to: plain.endtime,
  })
  // He may have certified it without a network: then he is asked to check it again.
  for (const signed of diary.certified) if (signed.who === who && signed.day === day) signed.isOutdated = true
  void app.queueAgain(day, day)
}

export const PAPER_DEEDS: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  [`enters a (${Object.keys(PAPERWORK).join('|')})`]: enters,
  'his office corrects yesterday': isCorrected,
  /** The answer to a day that his phone sends again tells it. */
  async 'hears what his office has changed'({ diary }, { name, app }) {
    for (const { who, byOffice, from, to } of diary.corrections)
      if (who === name && byOffice) await app?.queueAgain(dayDelta(from, 0), dayDelta(to - 1, 0))
    void app?.uploadELD('what the office has changed')
  },
  async 'takes back his signature of yesterday'({ clock, diary }, person) {
    const { removeLogSignOff } = await person.app!.hands()
    const day = dayDelta(todayMidnight(), -1)
    void removeLogSignOff(day)
    await clock.passes(5 * SECOND)
    isUnsigned(diary, person.name, day)
  },
  'his office makes (off duty|sleeper|on duty) of (yesterday|today) (.*)': (
    world,
    person,
    name,
    day,
    clock,
  ) => isTurned(world, person, timeOf(day, clock), DUTIES[name]),
  /** A timer that ran when the app died runs on. */
  'ends what he bills': ({ clock: { passes } }, person) =>
    isAwake(person) && stopBilling({ passes, hands: person.app!.hands }),
}
