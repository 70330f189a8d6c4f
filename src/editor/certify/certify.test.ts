/*
 * Plays the certification of log days from the first question to the signature, with a simulated
 * driver, phone, server and clock. A test writes a log with `did` or lets the driver change duty,
 * chooses the day to be shown if it is a past one, and starts with `certifies`. `agrees` and
 * `signs` then carry the flow on, in this order. The results are read from the stored rows, from
 * the event log and from what the server received. Between the steps the simulated time has to
 * settle, or the next step would meet a prompt or page that isn't there yet.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setDODAndEODForAssetID } from '../../config/lookups/assets.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { setConfigID } from '../../config/settings.ts'
import { isPageOpen, pushPage } from '../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { changeDay, readDay } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { rowsOf, textOf } from '../../elog/testing/testLog.ts'
import { correct } from '../../papers/declared.ts'
import { chooseCurrentDuty } from '../../recording/popup/dutyPopup.ts'
import { appState } from '../../records/app/appState.ts'
import { certification } from '../../records/log/certification.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { storeELDSummary, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { CERTIFIED, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { missingData } from '../../records/log/missingData.ts'
import { openPanel } from '../panels.ts'
import { signs } from '../testing/signs.ts'
import { checkSignLog } from './certify.ts'
import type { Wanted } from './requiredInformation.ts'
import { openRequiredInformation } from './requiredInformation.ts'

let day: Awaited<ReturnType<typeof simulatedDay>>
let today: number
let yesterday: number

beforeEach(async () => {
  day = await simulatedDay()
  // Reckoned after the simulation is set up, since the tests expect fixed dates of its clock.
  today = todayMidnight()
  yesterday = dayDelta(today, -1)
})

/** What he did, as `rowsOf` reads it, in place of what the carrier knows. */
async function did(text: string, logDay: number): Promise<void> {
  const rows = rowsOf(text, logDay).map((row) => ({ ...row, rowid: undefined }))
  await changeDay(logDay, (stored) => planTo(stored, rows), { mayCutDriving: 'AOBRD day' })
}

async function certifies(): Promise<void> {
  // Not awaited, because the flow may stay open until the driver has answered and signed, which
  // the test does only after this function returns.
  void checkSignLog()
  await day.time.settled()
}

/**
 * Only duty rows are written out, so the row that a certification adds doesn't change the text.
 */
const logOf = async (logDay: number) => textOf((await readDay(logDay)).filter(isDutyRow), logDay)
const certificationOf = async (logDay: number) =>
  (await readDay(logDay)).find(({ status }) => status === CERTIFIED)
const signatures = () => day.server.holdings.received.signatures ?? []
const notes = async (like: string) =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog WHERE msg LIKE ?', [like])).map(({ msg }) => msg)

/** The driver agrees to the statement and signs. */
async function agrees(): Promise<void> {
  // Checked first, so that the button isn't pressed on some other prompt.
  expect(prompt.shown?.modalTitle).toBe('Certify Driver Record')
  modalButton(1)
  await day.time.settled()
}

test('a past day is put in order and judged, then signed and locked', async () => {
  await did('off 0-3, drive 3-16, off 17-23', yesterday)
  await setCurrentLogDate(yesterday)
  await certifies()
  await agrees()
  await signs()
  await day.time.settled()

  // The text given above leaves out 16-17 and 23-24. The first gap has become on duty, the second
  // a row of its own after the off duty that ended at 23.
  expect(await logOf(yesterday)).toBe('off 0-3, drive 3-16, on 16-17, off 17-23, off 23-24')
  expect(eLogData.violations).not.toEqual([])
  expect(await certificationOf(yesterday)).toBeDefined()
  // The time is the midnight of the day that is certified, not the moment of signing.
  // `toMatchObject` also compares the length of the list, so a second signature would fail here.
  const signature = { SIGTYPE: '2', RECTIME: String(yesterday), JOBCONTACT: 'Dale Hutchins' }
  expect(signatures()).toMatchObject([signature])
  expect(await notes('Certifying Log for %')).toEqual(['Certifying Log for 06/09/2026'])
})

test('today is complete to midnight as it is locked, however long the driver takes to sign', async () => {
  await day.driver.goes(SLEEPER)
  await day.time.passes(HOUR)
  await certifies()
  await agrees()
  day.driver.answers('Certify')
  await day.time.passes(10 * MINUTE)
  // Set only after the driver has agreed, ten minutes into the wait. The certification must still
  // carry it, so it can't rest on values gathered when the flow began.
  setOdometers({ routeODEnd: 412_345 })
  await signs()
  await day.time.passes(5 * MINUTE)
  expect(await certificationOf(today)).toMatchObject({ odometer: 412_345 })

  const certified = await logOf(today)
  // The clock is still far from midnight, but the last row already reaches it.
  expect(certified).toMatch(/sleep [\d:]+-24$/)
  await day.time.passes(HOUR)
  // An open day would have grown or changed within this hour; the locked one must not.
  expect(await logOf(today)).toBe(certified)

  day.driver.answers('Yes')
  await certifies()
  await day.time.reaches('2026-06-10T10:00')
  // Once the day is open again, its last row no longer reaches to midnight but ends by the present
  // minute.
  expect(await logOf(today)).toMatch(/sleep [\d:]+-10:01$/)
})

test('who is told that today then rests until midnight can still decline', async () => {
  await day.driver.goes(OFF_DUTY)
  await certifies()
  await agrees()
  expect(day.phone.dialogs.open.at(-1)?.message).toBe('The remainder of your log will be set to off duty.')
  day.driver.answers('Not Ready')
  await day.time.settled()
  // Declining at this last question must leave nothing behind: neither the page for the signature
  // nor a locked day.
  expect([isPageOpen('signature'), await checkElogLock(today)]).toEqual([false, false])
})

test('who must certify an old day before he goes on duty is led into it on the open log page, too', async () => {
  await did('off 0-24', yesterday)
  await day.driver.goes(OFF_DUTY)
  setConfigID('DAYS_CERT_REQ', 0)
  // Yesterday lies after this day, so it falls into the time since the driver agreed.
  appState.agreedToTerms = dayDelta(today, -2)
  missingData.inspectionIssues = []
  await pushPage('elogedit')
  day.driver.answers('Ok')
  void chooseCurrentDuty()
  await day.time.settled()
  // The test never chooses a day itself, so it is the change of duty that has turned the open log
  // page to yesterday.
  expect([eLogData.currentLogDate, prompt.shown?.modalTitle]).toEqual([yesterday, 'Certify Driver Record'])
})

test('who has gone back to work before he signed has not certified his rest', async () => {
  await day.driver.goes(OFF_DUTY)
  await day.time.passes(HOUR)
  await certifies()
  await agrees()
  day.driver.answers('Certify')
  await day.time.settled()
  // Comes between the consent and the signature. What the driver agreed to, rest until midnight,
  // is no longer true, so the signature must neither lock the day nor reach the server.
  await day.driver.goes(ON_DUTY)
  await signs()
  await day.time.settled()
  expect(day.phone.dialogs.open.at(-1)?.message).toBe('You must complete your log before you can sign it.')
  expect([await checkElogLock(today), signatures()]).toEqual([false, []])
})

test('what the driver enters for one day goes into the certification of that day only', async () => {
  certification.requireEndODOnCertify = true
  const before = dayDelta(today, -2)
  for (const logDay of [before, yesterday]) await did('off 0-8, drive 8-10, off 10-24', logDay)
  correct(yesterday, { truck: 42, lastMiles: null })

  await setCurrentLogDate(yesterday)
  await certifies()
  const { wanted } = openPanel.panel!.props as { wanted: Wanted }
  // Works the panel's logic directly, without its view, with the same `wanted` that the flow gave
  // the open panel.
  const panel = openRequiredInformation(yesterday, wanted)
  await day.time.settled()
  // Its dashboard was changed, and counts from 0 again.
  setDODAndEODForAssetID(42, { DOD: 0, EOD: 400_000 })
  // Nothing has been entered yet, so this save must leave the panel open and still asking for the
  // odometer.
  await panel.saveCertifyRequirement()
  await day.time.settled()
  expect(openPanel.panel?.props).toMatchObject({ wanted: { odometer: true } })
  // The reading of the new dashboard. With the 400,000 miles set for the truck above, it makes the
  // 411,000 expected below.
  panel.entered.odometer = 11_000
  await panel.saveCertifyRequirement()
  await day.time.settled()
  modalButton(2)

  await setCurrentLogDate(before)
  // Truck and odometer both differ from those entered for yesterday, so a value carried over from
  // the other day would show in the certification.
  storeELDSummary(before, { RouteTractorID: 11, RouteODEnd: 300_000 })
  await certifies()
  await agrees()
  await signs()
  await day.time.settled()
  expect(await certificationOf(before)).toMatchObject({ assetid: 11, odometer: 300_000 })
  expect(summaryOf(yesterday)).toMatchObject({ RouteTractorID: 42, RouteODEnd: 411_000 })
  const known = day.server.holdings.days[day.server.driver('Dale').id]
  expect(known[yesterday]).toMatchObject({ TRACTORID: 42, ENDODOMETER: 411_000 })
})

test('a certified day is opened again only when the driver agrees, and the office hears of the wish', async () => {
  await did('off 0-24', yesterday)
  await setCurrentLogDate(yesterday)
  await certifies()
  await agrees()
  await signs()
  await day.time.settled()
  day.driver.answers('No')
  await certifies()
  expect(await checkElogLock(yesterday)).toBe(true)
  // The driver said no and the day is still locked, yet the wish has been noted once.
  expect(await notes('Un-Certifying%')).toHaveLength(1)
  day.driver.answers('Yes')
  await certifies()
  expect(await checkElogLock(yesterday)).toBe(false)
})
