import { onTestFailed } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, homeZoneOf, roundLastMin, setHomeTimeZone } from '../../src/core/time/clock.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { type Carrier, openCarrier } from '../carrier/carrier.ts'
import { logRow } from '../carrier/logRow.ts'
import { type Random, randomFrom } from '../random.ts'
import { type Handset, newHandset, startApp } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'
import { type DutyRow, type Minutes, minutesOf } from './minutes.ts'

/** A day of 24 hours, one of 25 and one of 23: in the afternoon, and on the morning after. */
const TIMES = {
  today: ['2026-06-09T15:00:20', '2026-11-01T15:00:20', '2026-03-08T15:00:20'],
  yesterday: ['2026-06-10T07:00:20', '2026-11-02T07:00:20', '2026-03-09T07:00:20'],
}
const CENTRAL = homeZoneOf(-6)
/** The chance, in percent, that the phone is full in a step. The app is killed about as often. */
const TROUBLES = 6

/** The log editor of the run that was started last. */
const editor = async () => ({
  ...(await import('../../src/editor/certify/certifyDay.ts')),
  ...(await import('../../src/editor/changes/logChangeRequests.ts')),
  ...(await import('../../src/editor/dutyEdit/dutyEditPage.ts')),
  ...(await import('../../src/editor/exemptions/airMiles.ts')),
  ...(await import('../../src/editor/exemptions/deferral.ts')),
  ...(await import('../../src/editor/exemptions/shortHaul.ts')),
  ...(await import('../../src/editor/notes/note.ts')),
  ...(await import('../../src/editor/restore/logSnapShots.ts')),
  ...(await import('../../src/editor/unidentified/driveReview.ts')),
  ...(await import('../../src/elog/certification.ts')),
  ...(await import('../../src/elog/day/shownDay.ts')),
  ...(await import('../../src/recording/unidentified/unidentifiedDriving.ts')),
  ...(await import('../../src/records/log/eLogData.ts')),
  ...(await import('../../src/records/log/unassignedDriving.ts')),
})

/** What the log must say. */
export type Truth = {
  minutes: Minutes
  isCertified: boolean
  /** How many changes the app has accepted. The audit must tell of each. */
  changes: number
}

export type EditedDay = Awaited<ReturnType<typeof openEditedDay>>

/** A driver who works on his log of today or of yesterday. It has random duties already. */
export async function openEditedDay(seed: number, which: keyof typeof TIMES) {
  setHomeTimeZone(-6, false)
  const time = steppedTime(TIMES[which][seed % 3])
  const random = randomFrom(seed)
  const carrier = openCarrier()
  const driver = carrier.driver('Dale')
  const isToday = which === 'today'
  const day = dayDelta(Date.now(), isToday ? 0 : -1)
  const nextDay = dayDelta(day, 1)
  const toldUntil = () => Math.min(roundLastMin(Date.now()), nextDay)
  const allowsPersonalDriving = random.chance(30)
  Object.assign(carrier.holdings.switches, { allowPCToDrive: allowsPersonalDriving ? 1 : 0 })
  const others = carrier.holdings.logs[driver.id].filter(
    ({ STARTTIME }) => STARTTIME < day || nextDay <= STARTTIME,
  )
  carrier.holdings.logs[driver.id] = [...others, ...workedDay(random, day, toldUntil())].sort(
    (one, other) => one.STARTTIME - other.STARTTIME,
  )

  const story: string[] = []
  onTestFailed(() => console.log(story.join('\n')))

  const handset = newHandset()
  const app = await openApp(handset, carrier, story)
  await time.passes(5 * SECOND)
  const signedIn = app.signIn(driver)
  await time.passes(5 * SECOND)
  app.choosesZone(timezoneList[2])
  await time.passes(SECOND)
  await signedIn
  await time.passes(2 * MINUTE)
  await app.setCurrentLogDate(day)

  const minutes = minutesOf(await app.readDay(day), day, toldUntil())
  if (typeof minutes === 'string') throw new Error(minutes)
  const truth: Truth = { minutes, isCertified: false, changes: 0 }
  return {
    ...{ time, random, carrier, driver, handset, isToday, day, nextDay, toldUntil },
    ...{ app, allowsPersonalDriving, story },
    ...truth,
    /** What was true before the change that is being stored. It is still true if the phone is full or the app is killed. */
    before: undefined as Truth | undefined,
    /** What was claimed before the driver claimed something else. */
    claimed: undefined as { text: string; events: number } | undefined,
    /** What a certified day says to the letter. */
    signed: '',
  }
}

/** Starts the app for a driver who answers every question with yes. */
async function openApp(handset: Handset, carrier: Carrier, story: string[]) {
  const run = await startApp(handset, carrier)
  const app = { ...run, ...(await editor()) }
  setInterval(() => {
    const { shown } = app.prompt
    if (shown) app.modalButton(shown.buttons.length)
    for (const { title, choices } of app.phone.dialogs.open.toReversed()) {
      story.push(`is told: ${title}`)
      app.phone.dialogs.answer(choices[0])
    }
  }, SECOND)
  return app
}

/** The phone is switched on again, some time after the app was killed. */
export async function startAgain(edit: EditedDay): Promise<void> {
  const { time, random, handset, carrier, story, app } = edit
  app.life.ends()
  time.sleeps(random.below(30) * MINUTE)
  edit.app = await openApp(handset, carrier, story)
  await time.passes(2 * MINUTE)
}

export const note = ({ story }: EditedDay, text: string) => void story.push(text)

export const KILLED = new Error('The app was killed')
export const FULL = new Error('The phone was full')

/** Lets time pass until `work` is done or the app is killed. By chance the phone is full for some of its writes. */
export async function happens({ time, random, app: { life }, story }: EditedDay, work: Promise<unknown>) {
  let isDone = false
  const ended = work.finally(() => {
    isDone = true
  })
  const isFull = random.chance(TROUBLES)
  if (isFull) life.refusesWrites(1 + random.below(4))
  else if (random.chance(TROUBLES)) life.endsAfter(1 + random.below(12), random.oneOf(['stored', 'lost']))
  while (!isDone && !life.isDead()) await time.passes(SECOND)
  if (life.isDead()) {
    story.push('is killed')
    throw KILLED
  }
  life.endsAfter(Infinity, 'lost')
  life.refusesWrites(0)
  await ended
  if (!isFull) return
  story.push('is full')
  throw FULL
}

/**
 * The driver changes his log, and `after` is what must be true then. If the phone is full or the app is killed, all of the
 * change is stored or nothing.
 */
export async function changes(edit: EditedDay, work: Promise<unknown>, after?: Partial<Truth>) {
  const { minutes, isCertified, changes } = edit
  edit.before = { minutes, isCertified, changes }
  Object.assign(edit, after && { changes: changes + 1, ...after })
  await happens(edit, work)
  edit.before = undefined
}

/** A day of random duties. The truck's device has recorded most of the driving, the driver has entered the rest. */
function workedDay(random: Random, day: number, until: number) {
  const rows = []
  for (let time = day; time < until; ) {
    const end = Math.min(time + (1 + random.below(5 * 60)) * MINUTE, until)
    const DUTYSTATUS = random.oneOf([0, 1, 2, 3])
    const EVENT_STATUS = random.chance(70) ? 0 : 1
    rows.push(logRow({ DUTYSTATUS, EVENT_STATUS, STARTTIME: time, ENDTIME: end }, CENTRAL))
    time = end
  }
  return rows
}

export const atServer = ({ carrier, driver, day, nextDay }: EditedDay): DutyRow[] =>
  toldOf(carrier.holdings.logs[driver.id].filter(({ STARTTIME }) => day <= STARTTIME && STARTTIME < nextDay))

export const toldOf = (rows: ReturnType<typeof logRow>[]): DutyRow[] =>
  rows.map(({ DUTYSTATUS, STARTTIME, ENDTIME, EVENT_STATUS }) => ({
    status: DUTYSTATUS,
    starttime: STARTTIME,
    endtime: ENDTIME,
    eventstatus: EVENT_STATUS,
  }))
