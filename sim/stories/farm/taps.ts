/*
 * Holds what the farm driver can do and what can go wrong meanwhile, as tables of functions from
 * which the test draws by name. A tap that changes sources notes in week.meant what the day should
 * hold, before the step that stores the change, and the test compares the phone with that note.
 * Between opening a page and finishing there he looks at another day, so a change that followed
 * the shown day instead of the page's day would land in the wrong place. Questions are answered
 * from ANSWERS while the tap waits.
 */
import { GET_JOBS, SET_UNSCHEDULED_STOP } from '../../../src/core/commands.ts'
import { SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { wait } from '../../../src/core/time/timers.ts'
import { days, type Week } from './farmDriver.ts'
import type { DaySourceList } from './hands.ts'

type Tap = (week: Week) => Promise<void>

/**
 * Each name must be the JobName of an entry in the app's activejobs, because locationNamed takes
 * for granted that it finds one.
 */
const PLACES = ['Webster County Hay', 'Spring River Yard', 'Essex Sugar Beets', 'Gateway Cold Storage']

/** Which button the driver presses, by the title of the question. */
export const ANSWERS = {
  'ADD COMMODITY SOURCE': (week: Week) =>
    week.isAtWizard ? 'Yes' : week.random.oneOf(['As Commodity Origin Source', 'As Non-Exempt Source']),
  'REMOVE SOURCE': () => 'Yes',
  'UNLOCK LOG': ({ unlocks }: Week) => (unlocks ? 'Yes' : 'No'),
}

/** Notes what the driver wants the sources of this day to be. A certified day that he doesn't unlock stays as it is. */
async function means(week: Week, day: number, names: string[]): Promise<void> {
  const { checkElogLock } = await week.hands()
  // Without a note, week.meant stays undefined and the test expects all days unchanged. The names
  // are sorted because onPhone sorts its names too.
  if (week.unlocks || !(await checkElogLock(day))) week.meant = { day, names: names.toSorted() }
}

const locationNamed = ({ app }: Week, name: string) =>
  app.referenceLists.activejobs.find(({ JobName }) => JobName === name)!

const looksAt: Tap = async ({ hands, random }) => (await hands()).showDay(random.oneOf(days()))

const stepsHome: Tap = async ({ hands, random }) => {
  const { showDayAfter, showDayBefore } = await hands()
  // Seven steps in ten go back, so that he tends to stand on a day before today.
  if (random.chance(70)) showDayBefore()
  else showDayAfter()
}

/** The options of the page that has just opened. */
async function opened({ hands }: Week): Promise<{ logDate?: number }> {
  const { pageStack } = await hands()
  return pageStack.pages.at(-1)!.options
}

/** The driver chooses a source for `day`. By then he may look at another day. */
async function choosesSource(week: Week, day: number): Promise<void> {
  const { openUnscheduledStop } = await week.hands()
  const { logDate } = await opened(week)
  const name = week.random.oneOf(PLACES)
  await looksAt(week)
  // The new name is added even if the day has it already: a second load from the same place counts
  // as a second source.
  await means(week, day, [...week.wanted[day], name])
  // The day comes from the page's options, read before he looked elsewhere. A page that was opened
  // without a logDate stands for today.
  await openUnscheduledStop('', () => logDate ?? todayMidnight()).chooseJob(locationNamed(week, name))
}

const addsAtHome: Tap = async (week) => {
  await (await week.hands()).goToStopOfToday()
  await choosesSource(week, todayMidnight())
}

async function listOfDay({ hands, random }: Week): Promise<DaySourceList> {
  const { openPanel, showDay, showSourceList } = await hands()
  await showDay(random.oneOf(days()))
  await showSourceList()
  // The panel holds the list once showSourceList is done, so the order of these calls matters.
  return (openPanel.panel!.props as { list: DaySourceList }).list
}

const addsInLog: Tap = async (week) => {
  const { day } = await listOfDay(week)
  await (await week.hands()).goToUnscheduledStop(day)
  await choosesSource(week, day)
}

const takesOff: Tap = async (week) => {
  const { sourcesOf } = await week.hands()
  const { day, remove } = await listOfDay(week)
  const [source, ...others] = sourcesOf(day)
  // On a day without sources nothing is noted, and the test then expects no change.
  if (!source) return
  const names = others.map(({ JobName }) => JobName)
  await means(week, day, names)
  await remove(source)
}

const takesPattern: Tap = async (week) => {
  const { logTools, openWizard, ROUTE_PATTERNS, showDay } = await week.hands()
  const day = week.random.oneOf(days())
  await showDay(day)
  await logTools()
    .find(({ name }) => name === 'Examples')!
    .act()
  const { chooseASource, chooseJob, saveSources } = openWizard(
    ROUTE_PATTERNS[0],
    (await opened(week)).logDate!,
  )
  // The two draws are independent and may give the same place twice. These names replace the
  // sources of the day: if it had Spring River Yard and he draws Essex Sugar Beets and Gateway
  // Cold Storage, just the latter two are expected.
  const names = [week.random.oneOf(PLACES), week.random.oneOf(PLACES)]
  // Must be set before the first chooseJob, since it decides that "ADD COMMODITY SOURCE" is
  // answered with "Yes" here.
  week.isAtWizard = true
  for (const [index, name] of names.entries()) {
    chooseASource(index)
    await chooseJob(locationNamed(week, name))
  }
  await looksAt(week)
  await means(week, day, names)
  await saveSources()
}

const certifies: Tap = async ({ hands, random }) =>
  void (await (await hands()).lockElog(random.oneOf(days())))

/** The driver enters a delivery while a job list is on its way. When the list is here, he looks at the stop once more. */
const delivers: Tap = async (week) => {
  const { isLocalID, joblist, openJobDetails, stopOf } = await week.hands()
  // Stops with a local id are left out: the test looks up the check numbers by the ids that the
  // carrier holds.
  const stops = joblist().filter(({ RouteDetailID: id }) => id > 0 && !isLocalID(id))
  if (stops.length === 0) return
  const { RouteDetailID } = week.random.oneOf(stops)
  await asksForList(week)
  const { page, exit } = openJobDetails(stopOf(RouteDetailID)!)
  await wait(SECOND)
  // The story grows with every step, so no two deliveries share a number: with 5 lines told, this
  // one is 1005.
  page.CheckNum = `${1000 + week.story.length}`
  // If this entry may be lost, the carrier may still hold an earlier one. After a sure 1005, an
  // uncertain 1009 allows both; a sure 1009 allows just itself.
  const before = week.isUncertain ? (week.checks.get(RouteDetailID) ?? ['']) : []
  week.checks.set(RouteDetailID, [page.CheckNum, ...before])
  await exit()
  // A slow line delays an answer by 8 or 25 seconds, so 30 let the late list arrive before he
  // opens the stop again. All waits together stay within the 60 seconds that a tap gets.
  await wait(30 * SECOND)
  const again = openJobDetails(stopOf(RouteDetailID)!)
  await wait(SECOND)
  await again.leave()
}

const asksForList: Tap = async ({ hands }) => {
  const { getJobs, WHOLE_LIST } = await hands()
  // Not awaited, so that the list is still on its way when delivers opens the stop.
  void getJobs(WHOLE_LIST)
}

export const TAPS = {
  ...{ looksAt, stepsHome, addsAtHome, addsInLog, takesOff, takesPattern },
  ...{ certifies, delivers, asksForList },
}

/** What goes wrong while the driver taps. */
export const TROUBLES = {
  'the line is slow': (week: Week) => {
    week.lateBy = week.random.oneOf([8, 25]) * SECOND
  },
  'no network': ({ carrier }: Week) => carrier.suffer({ kind: 'down', times: Infinity }),
  'the office refuses': ({ carrier }: Week) =>
    carrier.suffer({ kind: 'refuses', command: [SET_UNSCHEDULED_STOP, GET_JOBS], times: 2 }),
  'the app is killed': ({ app, random }: Week) =>
    app.life.endsAfter(1 + random.below(12), random.oneOf(['stored', 'lost'])),
  'the phone is full': ({ app, random }: Week) => app.life.refusesWrites(1 + random.below(3)),
}
