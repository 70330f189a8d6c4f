// How a driver corrects his log on its pages, and takes that back, in the words of `deeds.ts`.
import { effectScope } from 'vue'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { proposeChange } from '../carrier/support.ts'
import { isDuty } from '../weeks/audit.ts'
import { entryOf, isNoted } from './additions.ts'
import { type Correction, dutiesText, isUnsigned } from './diary.ts'
import { type Span, shared } from './dueLog.ts'
import { plainDuty, timeOf } from './paperwork.ts'
import { DUTIES, looksUp, onLogPage, says } from './phones.ts'
import { isAwake, type Person, type World } from './world.ts'

const LATE = 'Told late'

/** The titles under which his phone tells him that his log has stayed as it was. */
const REFUSALS = [
  'LOG CERTIFIED',
  'LOG IS CERTIFIED',
  'INVALID DUTY',
  'LOG SNAPSHOT',
  'RESTORE LOG',
  'UNIDENTIFIED DRIVING',
]

/** Whether his log has changed: he believes what his phone tells him. If it was full, he tries again. */
async function isTaken(world: World, person: Person, change: () => unknown): Promise<boolean> {
  const { questions } = world.diary
  const before = questions.length
  void change()
  await world.clock.passes(20 * SECOND)
  const told = questions.slice(before).flatMap(({ who, title }) => (who === person.name ? [title] : []))
  return told.includes('NOT STORED')
    ? isTaken(world, person, change)
    : !told.some((title) => REFUSALS.includes(title))
}

/** Up to its end, that is what he does from then on. */
async function correctsLog(world: World, person: Person, duty: Duty, told: Span): Promise<void> {
  await looksUp(world, person)
  if (!isAwake(person)) return
  const { clock, diary } = world
  const { name: who } = person
  // Who has driven meanwhile, perhaps for himself, had no rest.
  if (diary.drives.some((drive) => drive.who === who && shared(drive, told) > 0)) return
  const at = Date.now()
  const span = { startTime: told.from, endTime: told.to, city: 'Joplin', state: 'MO' }
  const readsDay = async () => dutiesText((await person.app!.readDay(dayDelta(told.from, 0))).filter(isDuty))
  const isChanged = await onLogPage(world, person, told.from, async () => {
    const page = effectScope()
    const edit = page.run(() => person.hands.openDutyEdit(span))!
    edit.page.changeNotes = LATE
    await clock.passes(20 * SECOND)
    // The phone may have ended the app before he has saved it.
    if (!isAwake(person)) return false
    const before = await readsDay()
    const isChanged = await isTaken(world, person, () => edit.save({ status: duty }))
    if (isChanged && isAwake(person) && before !== (await readsDay()))
      diary.additions.push({ who, what: 'the note of his correction', duty, ...told, isIn: isNoted(LATE) })
    page.stop()
    void edit.close()
    return isChanged
  })
  if (!isChanged) return
  isUnsigned(diary, who, told.from)
  if (told.to <= at) diary.corrections.push({ who, at, duty, ...told })
  else says(world, person, duty, { from: told.from })
}

/** His log goes back to what the carrier had before it heard of his last correction: what it doesn't tell was never added. */
async function takesBack(world: World, person: Person, name: string): Promise<void> {
  if (!isAwake(person)) return
  const { carrier, diary, clock } = world
  const { name: who, driver, hands } = person
  const day = timeOf(name, '0:00')
  const isOwn = (one: { who: string; from: number }) => one.who === who && dayDelta(one.from, 0) === day
  const last = diary.corrections.findLast((one) => isOwn(one) && one.at && !one.byOffice)
  const points = (carrier.holdings.restorePoints[driver.id] ?? []).filter((one) => one.day === day)
  const place = points.findIndex(({ at }) => last && at >= last.at!)
  if (place < 0) return
  const page = hands.openLogSnapShots(day)
  await clock.passes(10 * SECOND)
  const { list } = hands.logSnapShots
  page.page.logSnapShotSelected = list.find(({ T }) => T === points[place].at)?.idx ?? 0
  if (!(await isTaken(world, person, page.saveLogSnapShot))) return
  const isKept = ({ at = 0, byOffice }: Correction) => at < (points[byOffice ? place : place - 1]?.at ?? 0)
  // It tells nothing of the time behind its last duty.
  const end = Math.max(...points[place].rows.map((row) => (row.DUTYSTATUS <= ON_DUTY ? row.ENDTIME : 0)))
  diary.corrections = diary.corrections
    .map((one) =>
      !isOwn(one) || one.duty === DRIVING || isKept(one) ? one : { ...one, from: Math.max(one.from, end) },
    )
    .filter(({ from, to }) => from < to)
  diary.additions = diary.additions.filter((one) => !isOwn(one) || one.isIn(points[place].rows.map(entryOf)))
}

/** The office asks him to change a duty of yesterday. */
async function isAsked(world: World, person: Person, answer: string): Promise<void> {
  const { clock, carrier, diary } = world
  const { app, hands, driver, name: who } = person
  const plain = plainDuty(world, person)
  if (!plain || !isAwake(person) || (await app!.unsentDays(driver.id))?.length !== 0) return
  const duty = plain.status === OFF_DUTY ? ON_DUTY : OFF_DUTY
  proposeChange(carrier.holdings, driver, plain.starttime, { DUTYSTATUS: duty }, Date.now())
  await clock.passes(2 * MINUTE)
  const { page, selectRestoreFile, updateRestoreFile, rejectRestoreFile } = hands.openChangeRequests()
  await clock.passes(10 * SECOND)
  const request = page.fileList?.toSorted((one, other) => Number(other.sessionID) - Number(one.sessionID))[0]
  if (!request) return
  void selectRestoreFile(request)
  await clock.passes(10 * SECOND)
  if (!page.selected) return
  const at = Date.now()
  if (answer === 'agrees' && (await isTaken(world, person, updateRestoreFile)))
    diary.corrections.push({ who, at, duty, from: plain.starttime, to: plain.endtime })
  else await isTaken(world, person, rejectRestoreFile)
}

/** What he drove while he rested by his log. */
async function takesDriving(world: World, person: Person): Promise<void> {
  if (!isAwake(person)) return
  const { app, hands, name: who } = person
  const { drives, corrections } = world.diary
  const { assignDriveTime } = hands.openDriveReview()
  for (const drive of app!.unassignedDriving.drives) {
    const span = { from: drive.startTime, to: drive.endTime }
    const isHis = drives.some(
      (one) => one.who === who && one.vehicle.startsWith('Truck') && shared(one, span) > MINUTE,
    )
    const at = Date.now()
    if (isHis && (await isTaken(world, person, () => assignDriveTime(drive))))
      corrections.push({ who, at, duty: DRIVING, ...span })
  }
}

export const CORRECTIONS: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  'has (rested|worked) for (\\d+) minutes(?: until (\\d+) minutes ago)?'(world, person, what, minutes, ago) {
    const to = roundLastMin(Date.now()) + (ago ? -Number(ago) : 1) * MINUTE
    const duty = what === 'rested' ? OFF_DUTY : ON_DUTY
    return correctsLog(world, person, duty, { from: to - Number(minutes) * MINUTE, to })
  },
  /** By his log he has driven on for some minutes then. */
  'has rested since he halted'(world, person) {
    const halt = world.diary.drives.findLast(({ who }) => who === person.name)?.to ?? Infinity
    const span = { from: roundLastMin(halt) + MINUTE, to: roundLastMin(Date.now()) + MINUTE }
    return span.from < span.to && correctsLog(world, person, OFF_DUTY, span)
  },
  /** For the judge: that was so, whatever the phones have made of it. */
  'was (off duty|sleeper|on duty) (yesterday|today) (.*)-(.*)': (
    { diary },
    { name: who },
    name,
    day,
    from,
    to,
  ) => void diary.corrections.push({ who, duty: DUTIES[name], from: timeOf(day, from), to: timeOf(day, to) }),
  'enters (off duty|sleeper|on duty) for (yesterday|today) (.*)-(.*)': (world, person, name, day, from, to) =>
    correctsLog(world, person, DUTIES[name], { from: timeOf(day, from), to: timeOf(day, to) }),
  'takes back what he has corrected (yesterday|today)': takesBack,
  'his office asks him to correct yesterday, and he (agrees|refuses)': isAsked,
  'takes over his unidentified driving': takesDriving,
}
