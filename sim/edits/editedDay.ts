import { onTestFailed, onTestFinished, vi } from 'vitest'
import { dayDelta, homeZoneOf, roundLastMin, setHomeTimeZone } from '../../src/core/clock.ts'
import { MINUTE, SECOND } from '../../src/core/units.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { logRow } from '../carrier/logRow.ts'
import { type Random, randomFrom } from '../random.ts'
import { newHandset, startApp } from '../restart/startApp.ts'
import { steppedTime } from '../time.ts'
import { type Minutes, minutesOf, type Told } from './minutes.ts'

/** A day of 24 hours, one of 25 and one of 23: in the afternoon, and on the morning after. */
const TIMES = {
  today: ['2026-06-09T15:00:20', '2026-11-01T15:00:20', '2026-03-08T15:00:20'],
  yesterday: ['2026-06-10T07:00:20', '2026-11-02T07:00:20', '2026-03-09T07:00:20'],
}
const CENTRAL = homeZoneOf(-6)

/** What the run that was started last has for someone who edits. */
const editor = async () => ({
  ...(await import('../../src/editor/changes/logChangeRequests.ts')),
  ...(await import('../../src/editor/dutyEdit/dutyEditPage.ts')),
  ...(await import('../../src/editor/restore/logSnapShots.ts')),
  ...(await import('../../src/editor/unidentified/driveReview.ts')),
  ...(await import('../../src/elog/certification.ts')),
  ...(await import('../../src/elog/day/shownDay.ts')),
  ...(await import('../../src/recording/unidentified/unidentifiedDriving.ts')),
  ...(await import('../../src/records/log/unassignedDriving.ts')),
})

export type EditedDay = Awaited<ReturnType<typeof openEditedDay>>

/** A driver who looks at his log of that day. */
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
  onTestFinished(() => {
    vi.clearAllTimers()
  })
  onTestFailed(() => console.log(story.join('\n')))

  const run = await startApp(newHandset(), carrier)
  const app = { ...run, ...(await editor()) }
  setInterval(() => {
    const { shown } = app.prompt
    if (shown) app.modalButton(shown.buttons.length)
    for (const { title, choices } of app.phone.dialogs.open.toReversed()) {
      story.push(`is told: ${title}`)
      app.phone.dialogs.answer(choices[0])
    }
  }, SECOND)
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
  return {
    ...{ time, random, carrier, driver, app, isToday, day, nextDay, toldUntil, allowsPersonalDriving, story },
    /** What the log must say now. */
    minutes: minutes as Minutes,
    isCertified: false,
    /** How many changes have stood. */
    changes: 0,
  }
}

export const note = ({ story }: EditedDay, text: string) => void story.push(text)

/** Stepped time goes on until it is done. */
export async function happens({ time }: EditedDay, work: Promise<unknown>): Promise<void> {
  let isDone = false
  const ended = work.finally(() => {
    isDone = true
  })
  while (!isDone) await time.passes(SECOND)
  await ended
}

/** Some driving that the truck's device recorded, between work and rest. */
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

/** As the server holds the day. */
export const atServer = ({ carrier, driver, day, nextDay }: EditedDay): Told[] =>
  toldOf(carrier.holdings.logs[driver.id].filter(({ STARTTIME }) => day <= STARTTIME && STARTTIME < nextDay))

export const toldOf = (rows: ReturnType<typeof logRow>[]): Told[] =>
  rows.map(({ DUTYSTATUS, STARTTIME, ENDTIME, EVENT_STATUS }) => ({
    status: DUTYSTATUS,
    starttime: STARTTIME,
    endtime: ENDTIME,
    eventstatus: EVENT_STATUS,
  }))
