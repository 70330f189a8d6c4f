/*
 * Plays the rules and zone steps of the set-up on a simulated day, and checks what reaches the
 * settings, the profile, the log and the carrier. `standsOn` puts the driver on a step; the tests
 * then pick, answer the question and leave with `next`. A pick that asks something stays pending
 * until it is answered, so such tests keep its promise, let the simulated time settle, answer, and
 * only then await it.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../../sim/day.ts'
import { db } from '../../../config/db.ts'
import { getConfigID, storeSettings } from '../../../config/settings.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../../core/cycles.ts'
import { pageStack, pushPage, topPage } from '../../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../../core/screen/prompts/prompt.ts'
import { HOUR } from '../../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../../elog/changeDay.ts'
import { newRow } from '../../../elog/rows/newRow.ts'
import { currentRules } from '../../../hos/rules/fromSettings.ts'
import { dashboard } from '../../../records/app/dashboard.ts'
import { lte } from '../../../records/carrier/lte.ts'
import type { ElogRow } from '../../../records/log/elogRow.ts'
import { positionLoss } from '../../../records/route/positionLoss.ts'
import { loadMobileSettings } from '../../../server/mobileSettings.ts'
import { quickSetup } from '../quickSetup.ts'
import { nextQuickStartStep } from '../walk.ts'
import { judgeCycle } from './cycleChange.ts'
import { changeCountry, rulesDraft } from './rulesDraft.ts'
import { pickCycle, pickZone, rulesSteps } from './rulesSteps.ts'

const [rulesStep, zoneStep] = rulesSteps

/** Étienne stands on a step of the guided set-up. His page after it is the last one. */
async function standsOn(step: typeof rulesStep) {
  const day = await simulatedDay({ who: 'Étienne' })
  // Canada is in force (`RULE_COUNTRY` 1), so `CYCLE` repeats the Canadian 3, while the US cycle 2
  // waits beside it.
  await storeSettings({ US_CYCLE_SELECTION: 2, CANADA_CYCLE_SELECTION: 3, CYCLE: 3, RULE_COUNTRY: 1 })
  // The second step only gives the walk somewhere to go, so that a test can see whether the driver
  // has moved on.
  Object.assign(quickSetup, { isGuided: true, steps: [step, { page: 'qs_newpassword', title: '' }] })
  // Runs after the settings are stored, because a step may load them when it is entered.
  await step.enter?.()
  await pushPage(step.page)
  return day
}

/**
 * The callback for the end of the set-up does nothing, so no test here finishes it by accident.
 */
const next = () => nextQuickStartStep(async () => undefined)
const events = async () =>
  (await db.read<{ eventrec: string }>('SELECT eventrec FROM seqevent WHERE eventtype > 20')).map(
    ({ eventrec }) => eventrec,
  )

const US = { country: US_RULES as RuleCountry, stored: { [US_RULES]: 2, [CANADIAN_RULES]: 3 } }
/**
 * The same stored cycles, 2 and 3, seen from the other country.
 */
const CANADA = { ...US, country: CANADIAN_RULES as RuleCountry }

// Cycle 6 is of another Canadian type than the stored 3, and 8 is of the same. Missing hours
// forbid a change in Canada, but in the US only with `usMustReset`; the cycle that he already has,
// and 0, stand in spite of them.
test.each([
  { who: 'of the other Canadian type', ...CANADA, cycle: 6, answer: 'asks' },
  { who: 'of the same Canadian type', ...CANADA, cycle: 8, answer: 'stands' },
  { who: 'in the US', ...US, cycle: 1, answer: 'stands' },
  { who: 'in Canada before a reset', ...CANADA, cycle: 6, awaitedHours: 10.5, answer: 'not reset' },
  { who: 'that he has, before a reset', ...CANADA, cycle: 3, awaitedHours: 10.5, answer: 'stands' },
  { who: 'in the US before a Canadian reset', ...US, cycle: 1, awaitedHours: 10.5, answer: 'stands' },
  {
    who: 'in the US before a reset there',
    ...US,
    cycle: 1,
    awaitedHours: 10.5,
    usMustReset: true,
    answer: 'not reset',
  },
  { who: 'of none at all', ...CANADA, cycle: 0, awaitedHours: 10.5, answer: 'stands' },
])('a cycle $who: $answer', ({ answer, who, ...asked }) => {
  // The defaults come first, so that a row's own hours or `usMustReset` replace them.
  expect(judgeCycle({ awaitedHours: 0, usMustReset: false, ...asked })).toBe(answer)
})

test('who confirms the 14-day cycle is judged by it, with 72 hours off duty, and his carrier and log know', async () => {
  const { time, server } = await standsOn(rulesStep)
  // Not awaited, as it ends only after the driver's answer further down.
  const picked = pickCycle(CANADIAN_RULES, 6)
  // The driver taps Next before the question is there.
  const gone = next()
  await time.settled()
  // The tap on Next has to wait for the open question instead of leaving with the old cycle.
  expect(topPage()).toBe('qs_regulation')
  expect(prompt.shown?.modalMsg).toContain('72 consecutive hours')
  prompt.shown!.fields[0].inputFld = 'long haul | north'
  modalButton(1)
  await Promise.all([picked, gone])
  await time.settled()

  // Both the confirmed question and the earlier tap lead on, yet the next page must be on the
  // stack only once.
  expect(pageStack.pages.map(({ name }) => name).slice(-2)).toEqual(['qs_regulation', 'qs_newpassword'])
  // Nobody picked the restart: it follows from cycle 6, and the US cycle stays as it was.
  expect(currentRules(todayMidnight())).toMatchObject({
    isCanadianRuleSet: true,
    cycle: { us: 2, canadian: 6 },
    restart: { canadian: 4 },
  })
  // Bars separate the fields of an event, so the bar typed into the comment becomes a blank. With
  // the blanks around it that makes three.
  expect(await events()).toEqual([
    expect.stringMatching(/^\w{4}\|1\|2\|21\|2\|061026\|0700\d\d\|long haul {3}north\|2$/),
  ])
  // The carrier's copy of the profile is compared only after this forced exchange.
  await loadMobileSettings({ force: true })
  const { rules } = server.holdings.profiles[server.driver('Étienne').id]
  expect(rules).toMatchObject({ Cycle: 6, RestartCycle: 4, Country: 1 })
})

test('who thinks better of the other cycle keeps his own', async () => {
  const { time } = await standsOn(rulesStep)
  const picked = pickCycle(CANADIAN_RULES, 6)
  await time.settled()
  // Button 2 is 'No', which returns before the event is written and before the draft takes cycle
  // 6.
  modalButton(2)
  await picked
  await next()
  expect(currentRules(todayMidnight())).toMatchObject({ cycle: { canadian: 3 }, restart: { canadian: 3 } })
  expect(await events()).toEqual([])
})

// His work ended yesterday at 5:30 and it is now 7:00, which makes 25.5 hours off duty. Cycle 1
// asks for 36, so 10.5 are missing.
test('before a cycle reset the driver reads how many hours are missing', async () => {
  const { time, driver, phone } = await standsOn(rulesStep)
  // Makes the remaining hours count; otherwise they may be taken as 0, and the driver would be
  // asked instead of refused.
  await storeSettings({ REQUIRE_CA_CYCLE_RESET: 1 })
  const yesterday = dayDelta(todayMidnight(), -1)
  const worked = newRow({ status: 3, starttime: yesterday + 4 * HOUR, endtime: yesterday + 5.5 * HOUR })
  // Takes out the day's existing rows, so that this one stretch of work decides when the rest
  // began.
  const plan = (rows: ElogRow[]) => ({ ...NO_CHANGE, deletes: rows, inserts: [worked] })
  await changeDay(yesterday, plan, { evenCertified: true, mayCutDriving: 'copy of the server' })
  const picked = pickCycle(CANADIAN_RULES, 6)
  await time.settled()
  // A refusal is a plain message of the phone, not a `prompt` with fields, so it is looked for
  // among the dialogs.
  expect(phone.dialogs.open.at(-1)?.message).toContain('still have 10.50 Off-Duty Hours')
  driver.answers('Ok')
  await picked
  expect(rulesDraft.cycles[CANADIAN_RULES]).toBe(3)
})

test('a look at the other country’s rules changes no cycle, and nothing before the step is left', async () => {
  await standsOn(rulesStep)
  changeCountry(US_RULES)
  // Changing the country touches the draft alone; setting and profile still say Canada.
  expect([getConfigID('RULE_COUNTRY'), lte.ruleCountry]).toEqual([1, 1])
  // He tries US cycle 1 and returns to 2. As he had a US cycle before, neither pick is stored at
  // once.
  await pickCycle(US_RULES, 1)
  await pickCycle(US_RULES, 2)
  changeCountry(CANADIAN_RULES)
  changeCountry(US_RULES)
  // Switched off on another step, and not stored before the set-up ends.
  lte.allowYard = false
  // Leaving the step is what stores the draft, with the country chosen last.
  await next()
  expect(currentRules(todayMidnight())).toMatchObject({
    isCanadianRuleSet: false,
    cycle: { us: 2, canadian: 3 },
    restart: { us: 2, canadian: 3 },
  })
  // Storing the rules must not refill the whole profile from the settings, or the yard move would
  // be on again.
  expect(lte).toMatchObject({ cycle: 2, ruleCountry: 0, restartCycle: 2, allowYard: false })
})

test('a US driver without a restart has the lawful one when he changes to Canada', async () => {
  await standsOn(rulesStep)
  // A Canadian cycle 6 with restart 0: the change of country has to replace that 0 by 4, the
  // restart that belongs to the cycle.
  await storeSettings({ RULE_COUNTRY: 0, CANADA_CYCLE_SELECTION: 6, CANADA_RESTART_CYCLE_SELECTION: 0 })
  // Entered again, since the first time was before these settings were stored.
  await rulesStep.enter?.()
  changeCountry(CANADIAN_RULES)
  await next()
  expect(currentRules(todayMidnight())).toMatchObject({ cycle: { canadian: 6 }, restart: { canadian: 4 } })
})

test('a driver has a cycle in both countries or in neither', async () => {
  await standsOn(rulesStep)
  await pickCycle(US_RULES, 0)
  // Giving up the cycle in one country clears the other too, and is stored at once, before the
  // step is left.
  expect(
    ['CYCLE', 'US_CYCLE_SELECTION', 'CANADA_CYCLE_SELECTION'].map((key) => getConfigID(key as 'CYCLE')),
  ).toEqual([0, 0, 0])
  await pickCycle(US_RULES, 2)
  await next()
  // The US cycle is the picked 2. The Canadian one had been cleared, so it comes back as the first
  // of that country, 3.
  expect(currentRules(todayMidnight()).cycle).toEqual({ us: 2, canadian: 3 })
})

test('another operating zone counts once the driver has told where he is', async () => {
  const { time, driver } = await standsOn(zoneStep)
  dashboard.rawOdometer = 1500.9
  // The event carries the distance since then as a whole number: 1500.9 less 1480 is 20.9, written
  // as 20.
  positionLoss.locationErrorOdometer = 1480
  await storeSettings({ OPERATING_ZONE: 1 })
  const picked = pickZone(2)
  await time.settled()
  // Zone 2 lies in Canada, so the question names the Canadian cycle, though nobody has picked one
  // here.
  expect(prompt.shown?.modalMsg).toContain('Canada 70 Hour/7 Day - Cycle 1')
  const [location, comment] = prompt.shown!.fields
  // Five characters with the blanks would not be reached either: trimmed, only two are left, and
  // the place is refused.
  location.inputFld = ' NT '
  comment.inputFld = 'ice road '.repeat(9)
  // Given in advance, for the message about the short place that appears after the button.
  driver.answers('Ok')
  modalButton(1)
  await time.settled()
  // The refused entry has changed neither the setting nor the log.
  expect([getConfigID('OPERATING_ZONE'), await events()]).toEqual([1, []])

  // Only the place is typed again; the comment must have been carried over from the first attempt.
  prompt.shown!.fields[0].inputFld = 'Yellowknife'
  modalButton(1)
  await picked
  await time.settled()
  // No call of `next` is needed: the confirmed change leads to the next page by itself.
  expect([getConfigID('OPERATING_ZONE'), lte.operatingZone, topPage()]).toEqual([2, 2, 'qs_newpassword'])
  const fields = (await events())[0].split('|')
  // After the zone and the distance comes the comment, cut from 81 characters to 60, and then the
  // place.
  expect([fields[4], ...fields.slice(9)]).toEqual([
    '2',
    '20',
    'ice road '.repeat(9).slice(0, 60),
    'Yellowknife',
    '2',
  ])
})
