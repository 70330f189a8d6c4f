import { db } from '../../config/db.ts'
import { getCurrentCountry } from '../../config/facts/ruleChoices.ts'
import { configNumber, configText } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { fromJson, wholeNumber } from '../../core/values.ts'
import { DRIVING, LEFT_RADIUS, ON_DUTY } from '../../records/log/elogRow.ts'
import { objectOf } from '../../server/fields.ts'
import { cycleOf, restartOf } from './cycleTable.ts'

const CHOICES = {
  [US_RULES]: { cycle: 'US_CYCLE_SELECTION', restart: 'US_RESTART_CYCLE_SELECTION' },
  [CANADIAN_RULES]: { cycle: 'CANADA_CYCLE_SELECTION', restart: 'CANADA_RESTART_CYCLE_SELECTION' },
} as const

/** What the driver has chosen for a country, as the settings number it. */
export const chosenCycle = (country: RuleCountry) => configNumber(CHOICES[country].cycle)
export const chosenRestart = (country: RuleCountry) => configNumber(CHOICES[country].restart)

/** The cycle with which a country begins, for who has none there; 0 where the settings name none. */
export function usualCycle(country: RuleCountry): number {
  const usual = objectOf(fromJson(configText('COUNTRY_RULE_DEFAULT')))
  return wholeNumber(country === US_RULES ? usual.US : usual.Canada) ?? 0
}

/** The limit of the driver's cycle in ms; 0 without a cycle. */
export const getCountryCycle = () => (cycleOf(chosenCycle(getCurrentCountry()))?.hours ?? 0) * HOUR

/** Hours off duty that begin the driver's next cycle; 0 where none does. */
export const getCountryRestartCycle = () => restartOf(chosenRestart(getCurrentCountry())) ?? 0

/** Hours until so many have passed since the last work; 0 when they have. */
export async function cycleResetTimeRemaining(hours: number): Promise<number> {
  const now = Date.now()
  const [worked] = await db.read<{ endtime: number }>(
    `SELECT endtime FROM elog WHERE peopleid = ? AND status IN (${DRIVING}, ${ON_DUTY}) AND endtime > ?
     ORDER BY endtime DESC LIMIT 1`,
    [getPeopleID(), now - hours * HOUR],
  )
  return worked ? Number((hours - (now - worked.endtime) / HOUR).toFixed(2)) : 0
}

/** Whether the driver left the short-haul radius on that log day. */
export async function checkExceed100Nautical(day: number): Promise<boolean> {
  const rows = await db.read('SELECT 1 FROM elog WHERE peopleid = ? AND status = ? AND logdate = ? LIMIT 1', [
    getPeopleID(),
    LEFT_RADIUS,
    day,
  ])
  return rows.length > 0
}
