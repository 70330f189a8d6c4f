// Short histories of drivers with several phones, or with an office that changes their logs. Whatever happens, the logs tell
// in the end what each driver did.
import { expect, test, vi } from 'vitest'
import { DOWNLOAD_ELD_TO_DEVICE, SEND_ELD_LOG, SEND_NEW_ASSETS } from '../../src/core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, instantOf, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { randomFrom } from '../random.ts'
import { isDuty, serverDay } from '../weeks/audit.ts'
import { catchUp } from '../weeks/phoneInCab.ts'
import { note } from '../weeks/week.ts'
import { newFleet, type Phone, type Trucker } from './fleet.ts'
import { acceptsDrive, drives, goes, hasNetwork, officeChanges, officeNotes, signsDay } from './happenings.ts'
import { fillsIn } from './papers.ts'
import { comesToRest, EASTERN, loses, signsOut, takes } from './phones.ts'
import { settle, timeGoesOn } from './run.ts'

function twoDrivers() {
  const fleet = newFleet(['A', 'B', 'C'], ['Dale', 'Renee'], '2026-06-09T06:00:20')
  const [dale, renee] = fleet.truckers
  const [a, b, c] = fleet.phones
  // Nothing happens to them that the history doesn't tell.
  for (const trucker of fleet.truckers) trucker.random = { ...randomFrom(1), chance: () => false }
  const clock = (text: string, day: number) => {
    const [hour, minute] = text.split(':').map(Number)
    return instantOf({ year: 2026, month: 6, day, hour, minute, second: 20 })
  }
  return {
    ...{ fleet, dale, renee, a, b, c },
    until: (text: string, day = 9) => timeGoesOn(fleet, clock(text, day)),
    inspects: (trucker: Trucker) => fillsIn(fleet, trucker, 'inspection'),
    fuels: (trucker: Trucker) => fillsIn(fleet, trucker, 'fuel'),
  }
}

const yesterday = () => dayDelta(todayMidnight(), -1)

/** The first duty of a day, as the carrier has it. */
const firstOf = (trucker: Trucker, day: number) => serverDay(trucker, day).find(isDuty)!

/** He doesn't sign in: it has no network, and doesn't know that he has worked elsewhere. */
async function goesOnWith(trucker: Trucker, phone: Phone): Promise<void> {
  await comesToRest(trucker)
  note(trucker, `goes on with phone ${phone.name}, which has no network`)
  Object.assign(trucker, { phone, handsets: [phone.handset], app: phone.app, lastPhone: phone })
}

/** In the duty edit screen, a time of today that has gone by. */
async function enters(trucker: Trucker, from: number, until: number, status: Duty): Promise<void> {
  const [starttime, endtime] = [from, until].map((hour) => todayMidnight() + hour * HOUR)
  note(trucker, `enters ${status} for ${from}-${until}`)
  const { insertDuty } = await trucker.app.hands()
  const duty = { status, starttime, endtime, city: 'Joplin', state: 'MO', manualEdit: true }
  void insertDuty(duty, { once: true }).then(
    (outcome) => outcome === 'changed' && trucker.diary.correct(starttime, endtime, status),
  )
  await trucker.time.passes(5 * SECOND)
}

/** The carrier hears his log, and the phone doesn't hear the carrier. */
const hearsNoAnswers = ({ carrier }: Trucker) =>
  carrier.suffer({ kind: 'loses replies', command: SEND_ELD_LOG })

/** The carrier still has them. */
async function losesRows(trucker: Trucker): Promise<void> {
  await catchUp(trucker)
  const lost = [yesterday(), yesterday() + 8 * HOUR]
  await trucker.app.db.write('DELETE FROM elog WHERE logdate = ? AND starttime > ?', lost)
  await trucker.app.queueAgain(yesterday(), yesterday())
  void trucker.app.uploadELD('what is left')
  await trucker.time.passes(10 * SECOND)
}

/** The carrier has let him in, and the answer gets lost. */
async function takesAtSecondTry(trucker: Trucker, phone: Phone): Promise<void> {
  const { random } = trucker
  const lots = [true]
  trucker.random = { ...random, chance: () => lots.pop() ?? false }
  await takes(trucker, phone)
  trucker.random = random
}

type History = (drivers: ReturnType<typeof twoDrivers>) => Promise<void>

const HISTORIES: Record<string, History> = {
  async 'the office notes something on last night, while he accepts a drive, inspects and fuels'(all) {
    const { dale, a, until } = all
    await takes(dale, a)
    await until('7:00')
    await goes(dale, ON_DUTY)
    await until('8:30')
    await catchUp(dale)
    officeNotes(dale, firstOf(dale, todayMidnight()))
    await acceptsDrive(dale, todayMidnight() + 7.5 * HOUR, todayMidnight() + 8 * HOUR)
    await all.inspects(dale)
    await all.fuels(dale)
  },
  async 'he drives without a network, while the office notes something on last night'({ dale, a, until }) {
    await takes(dale, a)
    await until('7:00')
    await goes(dale, ON_DUTY)
    await until('7:30')
    await catchUp(dale)
    officeNotes(dale, firstOf(dale, todayMidnight()))
    hasNetwork(dale, 'none')
    await drives(dale, 20 * MINUTE)
  },
  async 'he works on A without a network, and then takes B'({ dale, a, b, until }) {
    await takes(dale, a)
    hasNetwork(dale, 'none')
    await until('7:00')
    await goes(dale, ON_DUTY)
    await until('10:00')
    await goes(dale, OFF_DUTY)
    await until('12:00')
    await takes(dale, b)
  },
  async 'he works and drives on A without a network, and then takes B'({ dale, a, b, until }) {
    await takes(dale, a)
    hasNetwork(dale, 'none')
    await goes(dale, ON_DUTY)
    await until('7:00')
    await drives(dale, 20 * MINUTE)
    await until('9:00')
    await takes(dale, b)
  },
  async 'he goes off duty on A without a network, and hours later he takes B'({ dale, a, b, until }) {
    await takes(dale, a)
    await goes(dale, ON_DUTY)
    await until('7:00')
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await goes(dale, OFF_DUTY)
    await until('10:00')
    await takes(dale, b)
  },
  async 'he leaves A behind on duty, sleeps with B, and comes back to A'({ dale, a, b, until }) {
    await takes(dale, a)
    await goes(dale, ON_DUTY)
    await until('7:00')
    hasNetwork(dale, 'none')
    await takes(dale, b)
    await until('7:30')
    await goes(dale, SLEEPER)
    await until('12:00')
    await takes(dale, a)
  },
  async 'the office changes a day that he has signed'({ dale, a, until }) {
    await takes(dale, a)
    await until('7:00', 10)
    await signsDay(dale, yesterday())
    await catchUp(dale)
    officeChanges(dale, firstOf(dale, yesterday()), ON_DUTY)
  },
  async 'the office changes a day that he has signed, and the answer that says so gets lost'({
    dale,
    a,
    until,
  }) {
    await takes(dale, a)
    await until('7:00', 10)
    await signsDay(dale, yesterday())
    await catchUp(dale)
    officeChanges(dale, firstOf(dale, yesterday()), ON_DUTY)
    hearsNoAnswers(dale)
    await dale.app.queueAgain(yesterday(), yesterday())
    void dale.app.uploadELD('without an answer')
    await dale.time.passes(10 * SECOND)
  },
  async 'the office changes a drive of which it has heard without an answer'({ dale, a, until }) {
    await takes(dale, a)
    await until('9:00')
    hearsNoAnswers(dale)
    await drives(dale, 20 * MINUTE)
    await dale.time.passes(MINUTE)
    const drive = serverDay(dale, todayMidnight()).find(({ status }) => status === DRIVING)!
    officeChanges(dale, drive, ON_DUTY)
  },
  async 'he corrects what the office has changed, and the carrier does not hear it at first'({
    dale,
    a,
    until,
  }) {
    await takes(dale, a)
    await until('7:00')
    await goes(dale, ON_DUTY)
    await until('9:00')
    await goes(dale, OFF_DUTY)
    await until('10:00')
    await catchUp(dale)
    const work = serverDay(dale, todayMidnight()).find(({ status }) => status === ON_DUTY)!
    officeChanges(dale, work, OFF_DUTY)
    await dale.app.queueAgain(todayMidnight(), todayMidnight())
    await catchUp(dale)
    dale.carrier.suffer({ kind: 'down', command: SEND_ELD_LOG })
    await enters(dale, 7, 8, ON_DUTY)
    void dale.app.uploadELD('his correction')
    await dale.time.passes(MINUTE)
  },
  async 'he signs a day that the office has changed'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('7:00', 10)
    await catchUp(dale)
    officeChanges(dale, firstOf(dale, yesterday()), ON_DUTY)
    await takes(dale, b)
    await signsDay(dale, yesterday())
  },
  async 'in one duty he inspects a trailer with A, and another one with B'({ dale, a, b, until, inspects }) {
    await takes(dale, a)
    await until('7:00')
    await goes(dale, ON_DUTY)
    await inspects(dale)
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await until('7:20')
    await takes(dale, b)
    await inspects(dale)
    await until('7:40')
    await takes(dale, a)
  },
  async 'he drives with A, inspects and fuels with B, and comes back to A'({ dale, a, b, ...all }) {
    await takes(dale, a)
    await drives(dale, 20 * MINUTE)
    hasNetwork(dale, 'none')
    await all.until('7:00')
    await takes(dale, b)
    await all.inspects(dale)
    await all.fuels(dale)
    await takes(dale, a)
  },
  async 'he fuels with A, and takes B before that is sent'({ dale, a, b, fuels }) {
    await takes(dale, a)
    hasNetwork(dale, 'none')
    await fuels(dale)
    await takes(dale, b)
  },
  async 'he drives late in the evening, and picks a home terminal one zone off the next morning'(all) {
    const { dale, a, until } = all
    await takes(dale, a)
    await until('22:40')
    await drives(dale, 50 * MINUTE)
    await until('7:00', 10)
    await signsOut(dale)
    await takes(dale, a, EASTERN)
    await until('7:30', 10)
  },
  async 'he signs yesterday with A, and picks a home terminal one zone off on B'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('7:00', 10)
    await signsDay(dale, yesterday())
    await takes(dale, b, EASTERN)
    await until('7:30', 10)
  },
  async 'he lies in the sleeper, signs out and signs in again'({ dale, a, until }) {
    await takes(dale, a)
    await until('20:00')
    await goes(dale, SLEEPER)
    await until('20:10')
    await signsOut(dale)
    await until('6:00', 10)
    await takes(dale, a)
  },
  async 'he lies in the sleeper and signs out, and a colleague uses his phone'({ dale, renee, a, until }) {
    await takes(dale, a)
    await until('20:00')
    await goes(dale, SLEEPER)
    await signsOut(dale)
    await takes(renee, a)
    await goes(renee, ON_DUTY)
    await until('23:00')
    await signsOut(renee)
    await until('6:00', 10)
    await takes(dale, a)
  },
  async 'his phone breaks in the evening while he is on duty'({ fleet, dale, a, b, until }) {
    await takes(dale, a)
    await until('18:02')
    await goes(dale, ON_DUTY)
    await until('18:33')
    await loses(fleet, dale)
    await until('6:30', 10)
    await takes(dale, b)
  },
  async 'his phone has lost most of a day that he signed'({ dale, a, until }) {
    await takes(dale, a)
    await until('9:00')
    await drives(dale, 20 * MINUTE)
    await until('7:00', 10)
    await signsDay(dale, yesterday())
    await losesRows(dale)
  },
  async 'his phone has lost most of a day that he has yet to sign'({ dale, a, until }) {
    await takes(dale, a)
    await until('9:00')
    await drives(dale, 20 * MINUTE)
    await until('7:00', 10)
    await losesRows(dale)
  },
  async 'he rests on B and A, sleeps with A without a network, and rests on C the next day'({
    dale,
    a,
    b,
    c,
    until,
  }) {
    await takes(dale, b)
    await until('11:00')
    await takes(dale, a)
    await until('12:00')
    hasNetwork(dale, 'none')
    await until('6:44', 10)
    await goes(dale, SLEEPER)
    await until('14:57', 10)
    await takes(dale, c)
    await until('20:00', 10)
  },
  async 'he rests, works on B without a network, and sleeps with C'({ dale, a, b, c, until }) {
    await takes(dale, a)
    await until('9:00')
    await takes(dale, b)
    hasNetwork(dale, 'none')
    await until('11:00')
    await goes(dale, ON_DUTY)
    await until('12:00')
    await takes(dale, c)
    await goes(dale, SLEEPER)
    await until('20:00')
  },
  async 'he rests on B, works on A, which has no network, and sleeps with B'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('7:00')
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await takes(dale, b)
    await until('8:00')
    await goesOnWith(dale, a)
    await goes(dale, ON_DUTY)
    await until('11:00')
    await goes(dale, OFF_DUTY)
    await until('11:10')
    await goesOnWith(dale, b)
    await until('12:00')
    await goes(dale, SLEEPER)
    await until('20:00')
    await takes(dale, a)
  },
  async 'he rests on B, works on C, and goes on with B, which has no network'({ dale, a, b, c, until }) {
    await takes(dale, a)
    await until('7:00')
    await catchUp(dale)
    await takes(dale, b)
    hasNetwork(dale, 'none')
    await until('8:00')
    await takes(dale, c)
    await goes(dale, ON_DUTY)
    await until('11:00')
    await goes(dale, OFF_DUTY)
    await until('11:10')
    await catchUp(dale)
    await goesOnWith(dale, b)
    await goes(dale, ON_DUTY)
    await until('13:00')
    await takes(dale, c)
  },
  async 'he leaves A on duty, and goes off duty on B within the minute that A told last'({
    dale,
    a,
    b,
    until,
  }) {
    await takes(dale, a)
    await goes(dale, ON_DUTY)
    await until('9:00')
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await takes(dale, b)
    await goes(dale, OFF_DUTY)
    await until('20:00')
    await takes(dale, a)
  },
  async 'he leaves A on duty, and goes off duty on B at midnight'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('20:00')
    await goes(dale, ON_DUTY)
    await until('22:00')
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await until('23:00')
    await takes(dale, b)
    await until('0:00', 10)
    await goes(dale, OFF_DUTY)
    await until('8:00', 10)
    await takes(dale, a)
  },
  async 'he leaves A on duty, rests on B without a network, and comes back to A in the morning'(all) {
    const { dale, a, b, until } = all
    await takes(dale, a)
    await until('20:00')
    await goes(dale, ON_DUTY)
    await until('21:00')
    await catchUp(dale)
    await takes(dale, b)
    await goes(dale, OFF_DUTY)
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await until('6:00', 10)
    await takes(dale, a)
  },
  async 'the office notes something on a day before and after he signs it'({ dale, a, until }) {
    await takes(dale, a)
    await until('7:00', 10)
    await catchUp(dale)
    officeNotes(dale, firstOf(dale, yesterday()))
    await dale.app.queueAgain(yesterday(), yesterday())
    await catchUp(dale)
    await signsDay(dale, yesterday())
    await catchUp(dale)
    officeNotes(dale, firstOf(dale, yesterday()))
  },
  async 'he corrects a time on A without a network, and more of it on B'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('7:00')
    await goes(dale, ON_DUTY)
    await until('9:00')
    await goes(dale, OFF_DUTY)
    await until('10:00')
    await catchUp(dale)
    hasNetwork(dale, 'none')
    await enters(dale, 7.5, 8, OFF_DUTY)
    await takes(dale, b)
    await enters(dale, 7.25, 8.5, SLEEPER)
    await until('11:00')
    await takes(dale, a)
  },
  async 'he leaves A on duty, and B lets him in at the second try'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('7:00')
    await goes(dale, ON_DUTY)
    await until('9:00')
    await takesAtSecondTry(dale, b)
    await until('13:00')
    await takes(dale, a)
  },
  async 'he signs yesterday with A, and the office changes it while he has B'({ dale, a, b, until }) {
    await takes(dale, a)
    await until('7:00', 10)
    await signsDay(dale, yesterday())
    await catchUp(dale)
    await takes(dale, b)
    await until('8:00', 10)
    officeChanges(dale, firstOf(dale, yesterday()), SLEEPER)
    await takes(dale, a)
  },
  async 'he rests on A, works on B and loses it, and comes back to A hours later'(all) {
    const { fleet, dale, a, b, until } = all
    await takes(dale, a)
    await until('7:00')
    await takes(dale, b)
    await goes(dale, ON_DUTY)
    await until('9:00')
    await catchUp(dale)
    await loses(fleet, dale)
    await until('13:00')
    await takes(dale, a)
  },
  async 'he works on A and B without a network, and C gets no log for hours'({ dale, a, b, c, until }) {
    await takes(dale, a)
    hasNetwork(dale, 'none')
    await goes(dale, ON_DUTY)
    await until('8:00')
    await takes(dale, b)
    hasNetwork(dale, 'none')
    await until('9:00')
    await goes(dale, ON_DUTY)
    await until('11:00')
    const { suffer } = dale.carrier
    const trouble = { kind: 'breaks', command: DOWNLOAD_ELD_TO_DEVICE, times: Infinity } as const
    dale.carrier.suffer = (what = trouble) => suffer(what)
    await takes(dale, c)
    await until('20:00')
    await goes(dale, SLEEPER)
    await until('23:00')
    dale.carrier.suffer = suffer
  },
  async 'he inspects a new trailer with A, and B gets that log before the trailer has a number'({
    dale,
    a,
    b,
    until,
    inspects,
  }) {
    await takes(dale, a)
    await until('7:00')
    hasNetwork(dale, 'none')
    await inspects(dale)
    dale.carrier.suffer({ kind: 'down', command: SEND_NEW_ASSETS, times: Infinity })
    hasNetwork(dale, '4g')
    void dale.app.uploadELD('before the trailer')
    await dale.time.passes(10 * SECOND)
    hasNetwork(dale, 'none')
    await takes(dale, b)
    await until('7:20')
    await takes(dale, a)
  },
}

test.each(Object.entries(HISTORIES))('%s', async (_, happens) => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const drivers = twoDrivers()
  await happens(drivers)
  const faults = await settle(drivers.fleet, todayMidnight())
  const told = faults.map(({ kind, text }) => `${kind}: ${text}`)
  if (told.length > 0) expect.fail(['', ...drivers.fleet.story, '', ...told].join('\n'))
})
