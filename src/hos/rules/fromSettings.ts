/*
 * Gathers what the evaluation of a log day needs beside the log itself. currentRules takes a
 * snapshot without waiting: settings, the route, the truck and the driver's present state. Only
 * the choices remembered for the day and the farm truck depend on the day asked for; the rest is
 * as of now, also for a past day. The engine records need a database read, so engineRecordsOf
 * fetches them apart, and the type of the snapshot leaves them out.
 */
import { toRaw } from 'vue'
import { db } from '../../config/db.ts'
import {
  chosenCycle,
  chosenRestart,
  getOilWaitTimeException,
  isAgExempt,
  isCanadianRuleSet,
  isExempt,
  isPassengerCarrying,
  isShortHaul100Exemption,
  isShortHaulExemption,
} from '../../config/facts/ruleChoices.ts'
import { getCA_AGFromID } from '../../config/lookups/assets.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { duty } from '../../records/log/duty.ts'
import { eldSummaryObj, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { jobList } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, hasCoDriver, routeData } from '../../records/route/routeData.ts'
import { choicesOf, knownExemptions } from './earlierChoices.ts'
import { type EngineRecord, NEAR_HOUR, type Rules } from './rules.ts'

/** The rules as the settings have them, and as things stand now. */
export const currentRules = (day: number): Omit<Rules, 'engineRecords'> => ({
  isCanadianRuleSet: isCanadianRuleSet(),
  ruleCountrySince: configNumber('RULE_COUNTRY_SINCE'),
  cycle: { us: chosenCycle(US_RULES), canadian: chosenCycle(CANADIAN_RULES) },
  restart: { us: chosenRestart(US_RULES), canadian: chosenRestart(CANADIAN_RULES) },
  newRulesFrom: configNumber('NEW_2020_RULES'),
  build: toRaw(build),
  passengerCarrying: isPassengerCarrying(),
  shortHaul16: isShortHaulExemption(),
  shortHaul100: isShortHaul100Exemption(),
  agriculture150: isAgExempt(),
  agricultureAlways: configNumber('AG_EXECEPTION_ALWAYS') !== 0,
  readyMixed: isConfigTrue('READY_MIXED_EXEMPTION'),
  scra: isConfigTrue('SCRA_EXEMPTION'),
  oilWaitingTime: getOilWaitTimeException(),
  isExempt: isExempt(),
  exemptions: knownExemptions(),
  teamDays: teamDays(),
  chosenThen: choicesOf(day),
  route: toRaw(jobList.joblistAll),
  isFarmTruck: getCA_AGFromID(summaryOf(day)?.RouteTractorID ?? routeData.routeTractorID) === 1,
  now: {
    duty: duty.currentDuty,
    coDriverNotDriving: routeData.coDriverNotDriving,
    agExempt: agExemption.agExempt,
    latitude: lastPosition.lat,
    city: lastPosition.city,
    state: lastPosition.state,
    odometer: getCurrentOdometer(),
    tractor: routeData.routeTractorID,
  },
})

/** The log days with a co-driver. For today the route tells it: today's summary names a co-driver only once the route has been saved. */
function teamDays(): number[] {
  // Route days that already have a summary are dropped here, because the summaries are added below
  // and would bring them in a second time.
  const older = Object.values(routeData.manifest).filter(({ RouteDay }) => !summaryOf(RouteDay))
  // The route's own co-driver fields, put into the shape that hasCoDriver reads from manifest
  // entries and summaries.
  const present = { CoDriverID: routeData.routeCoDriverID, CoDriverName: routeData.CoDriverName }
  // Today counts as a team day as soon as one of its sources names a co-driver. The result follows
  // the order of the sources, not of the days, and may hold today twice.
  return [...older, ...eldSummaryObj.days, { ...present, RouteDay: todayMidnight() }]
    .filter(hasCoDriver)
    .map(({ RouteDay }) => RouteDay)
}

/** The engine device's records around the whole hours of a day; undefined if they can't be read. */
export async function engineRecordsOf(day: number): Promise<EngineRecord[] | undefined> {
  // The end is exclusive. For today it is the present moment, for a past day the start of the next
  // one.
  const end = Math.min(Date.now(), dayDelta(day, 1))
  // Adding NEAR_HOUR before the modulo turns the minutes on both sides of a whole hour into one
  // range from 0 to 20. A record at 7:52 gives 2 and one at 8:09 gives 19, so both stay; 8:10
  // gives 20 and drops out.
  const records = await db.tryRead<EngineRecord>(
    `SELECT assetid, transtime, iosixstr FROM periodic
     WHERE transtime >= ? AND transtime < ? AND (transtime + ${NEAR_HOUR}) % ${HOUR} < ${2 * NEAR_HOUR}
     ORDER BY transtime`,
    [day, end],
  )
  // An empty list is a different answer: the read went well, but no record lies near a whole hour.
  // Callers must keep the two apart.
  return records.ok ? records.value : undefined
}
